#include "battle_view/battle_round_record.h"

#include <algorithm>

#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/game_manager.h"
#include "battle_view/soul_stone_object.h"
#include "core/prefab_const_data.h"
#include "core/string_util.h"
#include "engine/camera.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "ui/tooltip.h"
#include "ui/ui_manager.h"

COMPONENT(BattleRoundRecordItem, Component) {
  FIELDS(IconRatingBG, IconRatingFrame, Icon, ValueText, Gauge_1, Gauge_2, Gauges, FallenMark, StarIcons)
  CALLS(OnClickCardIcon)
}
COMPONENT(BattleRoundRecord, Component) {
  FIELDS(BackGround, MyInfoBG, AnotherInfoBG, AnotherRecordInfoObject, MyNickNameText, AnotherNickNameText,
      MyRecordItems, AnotherRecordItems, MyNothing, AnotherNothing, MyAttackTab_On, MyHitTab_On, AnotherAttackTab_On,
      AnotherHitTab_On)
  CALLS(OnClickMyAttackTab, OnClickMyHitTab, OnClickAnotherAttackTab, OnClickAnotherHitTab, OnClickBackground)
}

// The record has two halves: the left one for the player's units, the right one for those of the other player.
static constexpr int RowCount = 5;                            // rows in each half, one for each unit
static constexpr float RefreshTime = 0.5f, SlideTime = 0.5f;  // seconds
// Distances in canvas units.
static constexpr float ClosedX = 750;     // from the middle of the screen to a closed half
static constexpr float OpenX = 415;       // from the middle of the screen to an open half
static constexpr float BelowAvatar = 50;  // both halves are this far below the player's avatar

static int TotalDamage(const BattleRoundRecordInfo& record, RecordUIType tab) {
  return tab == RecordUIType::Attack ? record.TotalAttackDamage : tab == RecordUIType::Hit ? record.TotalHitDamage : 0;
}

// ---- a row ----

void BattleRoundRecordItem::UpdateRecordItemUI(
    RecordUIType refresh_ui_type, int max_gauge_value, const BattleRoundRecordInfo& temp_record_info) {
  CurrentRecordInfo = temp_record_info;
  const RecordCardInfo& card_info = temp_record_info.CharacterCardInfo;
  const auto card = TBL::CARDDATA_TABLE::FindById(card_info.CardID);
  const auto frame = card ? TBL::CARDRATINGFRAMEDATA_TABLE::FindById(card->CardRating) : nullptr;
  if (!frame) return;
  IconRatingBG->sprite = frame->BattleCardRatingBG;
  IconRatingFrame->sprite = frame->BattleCardRatingFrame;
  Icon->sprite = TBL::CardPicture(card_info.CardID, TBL::CardPictureKind::Small, card_info.CardGrade);
  for (int i = 0; i < static_cast<int>(StarIcons.size()); ++i) StarIcons[i]->SetObjectActive(i < card_info.CardGrade);
  const auto full_gauge = static_cast<float>(max_gauge_value);
  const int total = TotalDamage(temp_record_info, refresh_ui_type);
  const int by_skills = refresh_ui_type == RecordUIType::Attack ? temp_record_info.SkillAttackDamage : 0;
  ValueText->text = refresh_ui_type == RecordUIType::None ? "" : engine::ToText(total);
  // Gauge_2 covers a part of Gauge_1, so the visible rest of Gauge_1 shows the damage by skills.
  Gauge_1->fill = by_skills > 0 ? static_cast<float>(total) / full_gauge : 0;
  Gauge_2->fill = static_cast<float>(total - by_skills) / full_gauge;
  FallenMark->SetActive(temp_record_info.Fallen);
}

void BattleRoundRecordItem::ResetRecordInfoUI() {
  ValueText->text = "";
  Gauge_1->fill = Gauge_2->fill = 0;
}

void BattleRoundRecordItem::OnClickCardIcon() {
  const Ref<BattleUI> screen = Battle().battleUI;
  screen->CloseCardInfoTooltip();
  const RecordCardInfo& card_info = CurrentRecordInfo.CharacterCardInfo;
  List<TooltipCardSupportInfo> supports;
  for (const RecordCardInfo& support : CurrentRecordInfo.SuppordCards)
    supports.push_back({support.CardID, support.CardGrade, support.CardLevel});
  screen->ShowCardInfoTooltip(card_info.CardID, card_info.CardGrade, card_info.CardLevel, supports,
      CurrentRecordInfo.IsEnemy, 0, {screen, [screen] { screen->OpenBattleRoundRecordUI(); }});
  screen->CloseBattleRoundRecordUI();
}

// ---- the two halves ----

// The data and widgets of one half.
struct BattleRoundRecord::Half {
  Shared<BattleUserInfo> user;
  RecordUIType tab;
  Label& name;
  const List<Ref<BattleRoundRecordItem>>& rows;
  SceneObject &no_damage_message, &attack_tab_mark, &hit_tab_mark;
  int& max_damage;
};
BattleRoundRecord::Half BattleRoundRecord::MyHalf() {
  return {.user = Battle().GetMyBattleUserInfo(),
      .tab = MyRecordUIType,
      .name = *MyNickNameText,
      .rows = MyRecordItemList,
      .no_damage_message = *MyNothing,
      .attack_tab_mark = *MyAttackTab_On,
      .hit_tab_mark = *MyHitTab_On,
      .max_damage = my_max_damage_};
}
BattleRoundRecord::Half BattleRoundRecord::OtherHalf() {
  return {.user = Battle().GetAnotherBattleUserInfo(),
      .tab = AnotherRecordUIType,
      .name = *AnotherNickNameText,
      .rows = AnotherRecordItemList,
      .no_damage_message = *AnotherNothing,
      .attack_tab_mark = *AnotherAttackTab_On,
      .hit_tab_mark = *AnotherHitTab_On,
      .max_damage = other_max_damage_};
}

static void MakeRows(SceneObject& parent, List<Ref<BattleRoundRecordItem>>& rows) {
  for (int i = 0; i < RowCount; ++i) {
    const Ref<SceneObject> row = PrefabConstData::Make("BattleRoundRecordItem", parent);
    if (!row) return;
    row->SetActive(false);
    rows.push_back(row->Get<BattleRoundRecordItem>());
  }
}

void BattleRoundRecord::OnStart() {
  BackGround->SetObjectActive(false);
  MyRecordUIType = AnotherRecordUIType = RecordUIType::Attack;
  const Canvas& canvas = *GameManager::Instance().UICanvas;
  const Ref<SoulStoneObject> stone = Battle().MySoulStoneObject;
  const Ref<SceneObject> avatar = stone ? stone->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
  const float y =
      avatar ? canvas.ToLocal(canvas.object(), Camera::Main()->ToScreen(engine::WorldPosition(*avatar))).y : 0;
  for (const Ref<SceneObject>& half : {MyInfoBG, AnotherInfoBG}) {
    half->rectangle()->SetLocalPosition({half->position->x, y - BelowAvatar, half->position->z});
    half->SetActive(false);  // hidden, because a closed half would be visible on a wide screen
  }
  MakeRows(*MyRecordItems, MyRecordItemList);
  const bool has_other_half = !BattleManager::IsMaze() || UI().IsSimulateMode;
  AnotherRecordInfoObject->SetActive(has_other_half);
  if (has_other_half) MakeRows(*AnotherRecordItems, AnotherRecordItemList);
  RefreshUI();
}

void BattleRoundRecord::OnFrame() {
  if (ShowRecordUI && Battle().m_eCurrentBattleState == BattleGameState::Play &&
      engine::Clock::now - PrevRefreshTime >= RefreshTime)
    RefreshUI();
}

void BattleRoundRecord::RefreshUI() {
  Refresh(MyHalf());
  if (AnotherRecordInfoObject->active()) Refresh(OtherHalf());
  PrevRefreshTime = engine::Clock::now;
}

void BattleRoundRecord::Refresh(const Half& half) {
  List<BattleRoundRecordInfo> records;
  if (half.user)
    records = half.tab == RecordUIType::Attack ? half.user->GetFinalSortAttackDamageOrder()
                                               : half.user->GetFinalSortHitDamageOrder();
  half.name.text = half.user ? half.user->NickName : "";
  half.max_damage = records.empty() ? 0 : TotalDamage(records.front(), half.tab);
  for (size_t i = 0; i < half.rows.size(); ++i) {
    const bool shown = i < records.size() && TotalDamage(records[i], half.tab) > 0;
    half.rows[i]->SetObjectActive(shown);
    if (shown) half.rows[i]->UpdateRecordItemUI(half.tab, half.max_damage, records[i]);
  }
  half.no_damage_message.SetActive(half.max_damage == 0);
  half.attack_tab_mark.SetActive(half.tab == RecordUIType::Attack);
  half.hit_tab_mark.SetActive(half.tab == RecordUIType::Hit);
  ScaleGauges();
}

// Makes the gauges of both halves comparable: if the greatest damage is 100 on the left and 200 on the right, a full
// gauge on the left is only half as long.
void BattleRoundRecord::ScaleGauges() {
  const auto max_damage = static_cast<float>(std::max({my_max_damage_, other_max_damage_, 1}));
  for (const Half& half : {MyHalf(), OtherHalf()})
    for (const Ref<BattleRoundRecordItem>& row : half.rows)
      row->Gauges->anchorMax = Vector2{static_cast<float>(half.max_damage) / max_damage, 1};
}

void BattleRoundRecord::OpenMyTab(RecordUIType tab) {
  if (tab == MyRecordUIType) return;
  MyRecordUIType = tab;
  Refresh(MyHalf());
}
void BattleRoundRecord::OpenOtherTab(RecordUIType tab) {
  if (tab == AnotherRecordUIType) return;
  AnotherRecordUIType = tab;
  Refresh(OtherHalf());
}

void BattleRoundRecord::ResetRecordGauge() {
  for (const auto& rows : {MyRecordItemList, AnotherRecordItemList})
    for (const Ref<BattleRoundRecordItem>& row : rows)
      if (row->object().active()) row->ResetRecordInfoUI();
  PrevRefreshTime = engine::Clock::now;
}

// ---- opening and closing ----

void BattleRoundRecord::SetVisibleRecordUI(bool is_visible) {
  ShowRecordUI = is_visible;
  BackGround->SetObjectActive(is_visible);
  if (is_visible)
    RefreshUI();
  else
    PrevRefreshTime = 0;
  PlayShowUI(is_visible);
}

void BattleRoundRecord::OnClickBackground() {
  if (!IsPlayUIMoveEffect()) SetVisibleRecordUI(false);
}

void BattleRoundRecord::PlayShowUI(bool opens) {
  const float from = opens ? ClosedX : OpenX, to = opens ? OpenX : ClosedX;
  if (slide_) slide_->Complete();
  Motion& slide = Motion::Sequence(this);
  slide_ = &slide;
  const auto move = [&](SceneObject& half, float side) {  // side: -1 (left) or 1 (right)
    half.SetActive(true);
    half.position = Vector3{side * from, half.position->y, half.position->z};
    slide.Join(Motion::X(half, side * to, SlideTime));
  };
  move(*MyInfoBG, -1);
  if (AnotherRecordInfoObject->active()) move(*AnotherInfoBG, 1);
  PlayUIMoveEffect = true;
  slide.OnComplete = {this, [this] {
    PlayUIMoveEffect = false;
    for (const Ref<SceneObject>& half : {MyInfoBG, AnotherInfoBG}) half->SetActive(ShowRecordUI);
  }};
}
