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
static constexpr float FoldedContentY = 600;  // y position of MoveSubImage while the stage is folded

void MazeItem::OnCreated() {
  toggle->RemoveListeners();
  toggle->Changed.Add({this, [this](bool on) { ToggleUpdate(on); }});
}

// ---- filling the item ----

void MazeItem::SetMazeData(int stage_id) {
  MazeID = stage_id;
  const auto stage = TBL::MAZEMAPDATA_TABLE::FindById(MazeID);
  if (!stage) return;
  Level->text = engine::Format("STAGE {0}", stage->Lv);
  MazeDec->text = TBL::Text(stage->MazeComment);
  MazeCleared->SetObjectActive(User().IsClearedMaze(MazeID));
  ShowCardPack(*stage);
  ShowRecommendedLevels(*stage);
  ShowEntrance(*stage);
  ShowMonstersAndRewards(*stage);
}

void MazeItem::ShowCardPack(const TBL::MAZEMAPDATA& stage) {
  const auto reward = TBL::MAZEREWARDDATA_TABLE::FindById(stage.RewardID);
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
}

void MazeItem::ShowRecommendedLevels(const TBL::MAZEMAPDATA& stage) {
  Recommend_C->text = engine::Format("LV{0}", stage.MazeRecommendCardLvC);
  Recommend_R->text = engine::Format("LV{0}", stage.MazeRecommendCardLvR);
  Recommend_SR->text = engine::Format("LV{0}", stage.MazeRecommendCardLvSR);
  Recommend_SSR->text = engine::Format("LV{0}", stage.MazeRecommendCardLvSSR);
}

void MazeItem::ShowEntrance(const TBL::MAZEMAPDATA& stage) {
  const bool can_enter = User().IsEnableEnterMaze(MazeID);
  const bool has_ticket = User().GetUserTicketItemCount(UserItemType::PVETicket) >= 1;
  MazeDifficultyImage->sprite = can_enter ? stage.MazeLevelImageOn : stage.MazeLevelImageOff;
  MazeDifficultyImage->SetNativeSize();
  BossMonsterImage->sprite = can_enter ? stage.MazeImageOn : stage.MazeImageOff;
  MazeBG->sprite = can_enter ? stage.MazeStageImageColorOn : stage.MazeStageImageColorOff;
  StageOn->SetObjectActive(can_enter);
  StageOff->SetObjectActive(!can_enter);
  MazeButton->SetActive(can_enter);
  MazeLock->SetActive(!can_enter);
  NotEnoughTicketImage->SetObjectActive(can_enter && !has_ticket);
  MazeButton->GetInChildren<Button>()->interactable = has_ticket;
  MazeName->text = can_enter ? TBL::Text(stage.MazeName) : TBL::Text("PVE_NoEntry");
}

// Makes the icons as large as possible for a single row, but not smaller than SmallestIcon. Icons that don't fit into
// this row go into a second one.
static void FitIcons(Grid& grid, size_t monster_count) {
  constexpr float SmallestIcon = 92;
  const engine::Rect box = grid.object().rectangle()->rect();
  const float side = std::clamp(box.width / monster_count - grid.spacing->x, SmallestIcon, box.height);
  grid.cell = Vector2{side, side};
}

void MazeItem::ShowMonstersAndRewards(const TBL::MAZEMAPDATA& stage) {
  const auto show_icons = [](const List<Ref<ItemIcon>>& icons, const List<int>& ids, auto set_icon) {
    for (size_t i = 0; i < icons.size(); ++i) {
      icons[i]->SetObjectActive(i < ids.size());
      if (i < ids.size()) set_icon(*icons[i], ids[i]);
    }
  };
  show_icons(monsterImageList, stage.MazeMobID, [](ItemIcon& icon, int monster) {
    icon.SetMonsterIcon(monster, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, /*shows_placeholder=*/false);
  });
  if (!monsterImageList.empty() && !stage.MazeMobID.empty())
    if (const Ref grid = monsterImageList[0]->object().GetInParent<Grid>()) FitIcons(*grid, stage.MazeMobID.size());
  show_icons(CharacterImageList, stage.MazeRewardID, [](ItemIcon& icon, int item) {
    icon.SetIcon(item, 1, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, /*shows_placeholder=*/false,
        /*is_battle_result_reward=*/false);
  });
}

// ---- unfolding and entering ----

void MazeItem::ToggleUpdate(bool on) {
  if (on) {
    OnMaze();
  } else {
    OffMaze();
  }
  if (on && maze) maze->SetScrollViewCardSelectContens(index);
  Sounds().PlaySound(ToggleSound);
}

void MazeItem::OnMaze() { AnimateTo(0, OpenHeight); }
void MazeItem::OffMaze() { AnimateTo(FoldedContentY, ClosedHeight); }

void MazeItem::AnimateTo(float content_y, float height) {
  for (const Ref<Motion>& motion : {content_motion_, height_motion_})
    if (motion) motion->Kill();
  content_motion_ = &Motion::Y(MoveSubImage->object(), content_y, MazeMotionTime).Eased(SmoothStep);
  height_motion_ =
      &Motion::To(*object().rectangle(), &Rectangle::sizeDelta, &Vector2::y, height, MazeMotionTime).Eased(SmoothStep);
}

void MazeItem::OnClickEnter() { NetworkVeltrane::CreateBattleZone(BattleZoneType::PVE, MazeID); }
