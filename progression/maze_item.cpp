#include "progression/maze_item.h"

#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "engine/layout.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "progression/maze.h"
#include "protocol/battle_zone_generated.h"
#include "tables/card_pack_tables.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "ui/item_icon.h"

COMPONENT(MazeItem, Component) {
  FIELDS(MazeMotionTime, MoveSubImage, toggle, BossMonsterImage, MazeCleared, monsterImageList, CharacterImageList)
  FIELDS(MazeBG, StageOn, StageOff, MazeDifficultyImage, Level, MazeName, MazeDec, MazeButton, MazeLock)
  FIELDS(NotEnoughTicketImage, C_Card, R_Card, SR_Card, C_CardCount, R_CardCount, SR_CardCount)
  FIELDS(Recommend_C, Recommend_R, Recommend_SR, Recommend_SSR)
  CALLS(OnClickEnter)
}

const Curve MazeItem::SmoothStep{{{0, 0}, {1, 1}}, true};

static constexpr int ToggleSound = 100016;
static constexpr float HiddenContent = 600;

// Sizes the icons so that a few monsters fill the box in one row, and many take two rows.
static void Spread(Grid& grid, size_t monsters) {
  constexpr float SmallestIcon = 92;
  const engine::Rect room = grid.object().rectangle()->rect();
  const float side = std::clamp(room.width / monsters - grid.spacing->x, SmallestIcon, room.height);
  grid.cell = Vector2{side, side};
}

void MazeItem::OnCreated() {
  toggle->ClearAll();
  toggle->Changed.Add({this, [this](bool on) { ToggleUpdate(on); }});
}

void MazeItem::SetMazeData(int TempMazeID) {
  MazeID = TempMazeID;
  const auto stage = TBL::MAZEMAPDATA_TABLE::FindById(MazeID);
  if (!stage) return;
  Level->text = engine::Format("STAGE {0}", stage->Lv);
  MazeDec->text = TBL::Text(stage->MazeComment);
  MazeCleared->SetObjectActive(User().IsClearedMaze(MazeID));

  const auto reward = TBL::MAZEREWARDDATA_TABLE::FindById(stage->RewardID);
  const auto row =
      reward ? TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(reward->RewardID, User().m_iClass)) : nullptr;
  const TBL::CARDPACKDATA pack = row ? *row : TBL::CARDPACKDATA();
  const auto show_cards = [](SceneObject& group, Label& text, int count) {
    group.SetActive(count >= 1);
    text.text = engine::Format("x{0}", count);
  };
  show_cards(*C_Card, *C_CardCount, pack.GuaranteeCardC);
  show_cards(*R_Card, *R_CardCount, pack.GuaranteeCardR);
  show_cards(*SR_Card, *SR_CardCount, pack.GuaranteeCardSR);
  Recommend_C->text = engine::Format("LV{0}", stage->MazeRecommendCardLvC);
  Recommend_R->text = engine::Format("LV{0}", stage->MazeRecommendCardLvR);
  Recommend_SR->text = engine::Format("LV{0}", stage->MazeRecommendCardLvSR);
  Recommend_SSR->text = engine::Format("LV{0}", stage->MazeRecommendCardLvSSR);

  const bool open = User().IsEnableEnterMaze(MazeID);
  const bool no_tries = User().GetUserTicketItemCount(UserItemType::PVETicket) < 1;
  MazeDifficultyImage->sprite = open ? stage->MazeLevelImageOn : stage->MazeLevelImageOff;
  MazeDifficultyImage->SetNativeSize();
  BossMonsterImage->sprite = open ? stage->MazeImageOn : stage->MazeImageOff;
  MazeBG->sprite = open ? stage->MazeStageImageColorOn : stage->MazeStageImageColorOff;
  StageOn->SetObjectActive(open);
  StageOff->SetObjectActive(!open);
  MazeButton->SetActive(open);
  MazeLock->SetActive(!open);
  NotEnoughTicketImage->SetObjectActive(open && no_tries);
  MazeButton->GetInChildren<Button>()->interactable = !no_tries;
  MazeName->text = open ? TBL::Text(stage->MazeName) : TBL::Text("PVE_NoEntry", "입장불가");

  const auto fill = [](const List<Ref<ItemIcon>>& icons, const List<int>& ids, auto set) {
    for (size_t i = 0; i < icons.size(); ++i) {
      icons[i]->SetObjectActive(i < ids.size());
      if (i < ids.size()) set(*icons[i], ids[i]);
    }
  };
  fill(monsterImageList, stage->MazeMobID, [](ItemIcon& icon, int monster) {
    icon.SetMonsterIcon(monster, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, false);
  });
  if (!monsterImageList.empty() && !stage->MazeMobID.empty())
    if (const Ref grid = monsterImageList[0]->object().GetInParent<Grid>()) Spread(*grid, stage->MazeMobID.size());
  fill(CharacterImageList, stage->MazeRewardID, [](ItemIcon& icon, int item) {
    icon.SetIcon(item, 1, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, false, false);
  });
}

void MazeItem::ToggleUpdate(bool on) {
  if (on) {
    OnMaze();
  } else {
    OffMaze();
  }
  if (on && maze) maze->SetScrollViewCardSelectContens(index);
  Sounds().PlaySound(ToggleSound);
}

void MazeItem::OnMaze() { MoveTo(0, OpenHeight); }
void MazeItem::OffMaze() { MoveTo(HiddenContent, ClosedHeight); }

void MazeItem::MoveTo(float content, float height) {
  for (const Ref<Motion>& before : {sliding_, growing_})
    if (before) before->Kill();
  sliding_ = &Motion::Y(MoveSubImage->object(), content, MazeMotionTime).Eased(SmoothStep);
  growing_ =
      &Motion::To(*object().rectangle(), &Rectangle::sizeDelta, &Vector2::y, height, MazeMotionTime).Eased(SmoothStep);
}

void MazeItem::OnClickEnter() {
  if (Network().PassGate<NetworkVeltrane::C2S_Battle_Zone_Create>())
    NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, MazeID);
}
