#include "progression/ranking_scroll.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "lobby/profile_packets.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"
#include "ui/portrait.h"

COMPONENT(RankingSlot, Component) {
  FIELDS(SlotBG_1, SlotBG_2, SlotBG_3, rankingNum, RankingChangeCount, UserNickName, TrophyCount, CharacterImage,
      CharacterBG, RankingFrame, RankingBG, RankingChangeUP, RankingChangeDOWN, RankingChangeNONE, ProfileBtn)
  CALLS(OnClick)
}
COMPONENT(RankingScroll, Component) {
  FIELDS(scrollView, RankingSlotPrefab, RankingSlotRect, TopUIRect, DivideUIRect, PrevSeasonBtn, SeasonImage,
      SeasonText, SeasonName, SeasonTime, NoneRanking)
  CALLS(OnClickMyRank, OnClickTopRank)
}

static constexpr size_t TopCount = 100;  // number of rows above the divider
static constexpr float JumpTime = 1;     // seconds

// ---- a row ----

void RankingSlot::SetSlot(Shared<RankingInfoData> data, int list_index) {
  if (!data || data == curData) return;
  curData = data;
  const bool is_player = data->UAID == User().AccountUID;
  SlotBG_1->SetActive(!is_player && list_index % 2 == 0);
  SlotBG_2->SetActive(!is_player && list_index % 2 != 0);
  SlotBG_3->SetActive(is_player);
  ShowRankDecoration();
  ShowChange();
  rankingNum->text = engine::ToText(data->Rank);
  UserNickName->text = data->NickName;
  TrophyCount->text = engine::ToText(data->Trophy);
  ShowPortrait(data->CharacterID, *CharacterBG, *CharacterImage);
}

// The best ranks have a picture behind their number, a frame around the portrait, or both.
void RankingSlot::ShowRankDecoration() {
  const auto row = TBL::RANKINGFRAMEDATA_TABLE::FindById(curData->Rank);
  const auto show = [](Picture& picture, const std::string& sprite) {
    picture.SetObjectActive(!sprite.empty());
    if (!sprite.empty()) picture.sprite = sprite;
  };
  show(*RankingBG, row ? row->RankingIcon : "");
  show(*RankingFrame, row ? row->RankingFrame : "");
  const List<int> color = row ? row->RankingColor : List<int>();
  const auto channel = [&](size_t i) { return color.empty() ? 1 : static_cast<float>(color[i]) / 255; };
  rankingNum->color = Color{channel(0), channel(1), channel(2)};
}

void RankingSlot::ShowChange() {
  constexpr Color Risen{68 / 255.f, 196 / 255.f, 1}, Fallen{1, 83 / 255.f, 83 / 255.f};
  const int change = curData->ChangeRank;
  RankingChangeUP->SetActive(change > 0);
  RankingChangeNONE->SetActive(change == 0);
  RankingChangeDOWN->SetActive(change < 0);
  RankingChangeCount->SetObjectActive(change != 0);
  RankingChangeCount->color = change > 0 ? Risen : Fallen;
  RankingChangeCount->text = engine::ToText(change);
}

void RankingSlot::OnClick() { NetworkVeltrane::SendUserProfileLoad(curData->UAID, curData->shardID); }

// ---- the list ----

void RankingScroll::OnCreated() {
  thisRect = scrollView->content;
  scrollView->Changed.Add({this, [this](Vector2) { ShowRows(); }});
}

float RankingScroll::RowTop(size_t index) const {
  const bool is_below_divider = curList.size() > TopCount && index >= TopCount;
  return HeaderHeight() + RowHeight() * static_cast<float>(index) +
         (is_below_divider ? DivideUIRect->rect().height : 0);
}

void RankingScroll::SetRankingList(RankingType type) {
  const bool is_current_season = type == RankingType::CurrentSeason;
  RankingUIType = type;
  curList = is_current_season ? User().CurSeasonRankingList : User().PrevSeasonRankingList;
  StopMoving();
  thisRect->object().position = Vector3();
  TopUIRect->SetObjectActive(is_current_season);
  NoneRanking->SetActive(is_current_season && curList.empty());
  PrevSeasonBtn->SetObjectActive(!User().PrevSeasonRankingList.empty());
  if (is_current_season) ShowSeason();

  const bool has_divider = curList.size() > TopCount;
  DivideUIRect->SetObjectActive(has_divider);
  if (has_divider) DivideUIRect->object().position = Vector3{0, -RowTop(TopCount) + DivideUIRect->rect().height, 0};
  ShowRows();
}

void RankingScroll::ShowSeason() {
  if (const auto season = TBL::SEASONDATA_TABLE::FindById(User().CurSeasonID)) {
    SeasonImage->sprite = season->RankingImagePath;
    SeasonText->text = TBL::Text(season->NumberText);
    SeasonName->text = TBL::Text(season->TitleText);
  }
  Countdown::ShowSeasonTimeLeft(*SeasonTime);
}

// Creates and destroys rows until there are just enough to fill the view.
void RankingScroll::AdjustRowCount() {
  // One row that is cut off at the top of the view, one that is cut off at the bottom, and one because ShowRows may
  // begin one row too early.
  constexpr size_t ExtraRows = 3;
  const size_t full_rows = static_cast<size_t>(ViewHeight() / RowHeight());
  const size_t row_count = std::min(full_rows + ExtraRows, curList.size());
  while (itemList.size() < row_count) {
    SceneObject& row = engine::Instantiate(*RankingSlotPrefab, thisRect->object());
    row.name = engine::ToText(itemList.size());
    itemList.push_back(row.Get<RankingSlot>());
  }
  for (; itemList.size() > row_count; itemList.pop_back()) itemList.back()->object().Destroy();
}

void RankingScroll::ShowRows() {
  // Below a long list, there is an empty space, so that even the last row can be scrolled to the middle of the view.
  constexpr size_t MinRowsForSpace = 4;
  const float space_below = curList.size() >= MinRowsForSpace ? ViewHeight() / 2 : 0;
  thisRect->sizeDelta = Vector2{thisRect->sizeDelta->x, RowTop(curList.size()) + space_below};
  AdjustRowCount();
  for (const auto& row : itemList) row->ProfileBtn->SetEnabled(RankingUIType == RankingType::CurrentSeason);
  // The number of rows above the view, or one less: the height of the divider is always subtracted, even if the divider
  // is not above the view. AdjustRowCount creates an extra row for this case.
  const float hidden_rows =
      (thisRect->object().position->y - HeaderHeight() - DivideUIRect->rect().height) / RowHeight();
  const auto first = static_cast<size_t>(std::max(hidden_rows, 0.f));
  for (size_t i = first; i < first + itemList.size(); ++i) {
    RankingSlot& slot = *itemList[i % itemList.size()];
    slot.SetObjectActive(i < curList.size());
    if (i >= curList.size()) continue;
    slot.object().position = Vector3{0, -RowTop(i), 0};
    slot.SetSlot(curList[i], static_cast<int>(i));
  }
}

// ---- jumping to a rank ----

void RankingScroll::OnClickMyRank() {
  if (MyRankIndex != -1) SelectMove(MyRankIndex);
}
void RankingScroll::OnClickTopRank() { SelectMove(0); }

void RankingScroll::SelectMove(int index) {
  StopMoving();
  const float start = thisRect->object().position->y;
  jump_motion_ = &Motion::Run(this, JumpTime, [=, this](float t) {
    const float max_position = thisRect->rect().height - ViewHeight();
    const float centred_position = RowTop(static_cast<size_t>(index)) - (ViewHeight() - RowHeight()) / 2;
    const float target = std::max(std::min(centred_position, max_position), 0.f);
    thisRect->object().position = Vector3{0, engine::Mix(start, target, t), 0};
  }).Eased(Ease::Linear);
}

void RankingScroll::StopMoving() {
  if (jump_motion_) jump_motion_->Kill();
  scrollView->StopMoving();
}
