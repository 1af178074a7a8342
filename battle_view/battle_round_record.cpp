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

static constexpr int Rows = 5;
static constexpr float RefreshTime = 0.5f, SlideTime = 0.5f, Outside = 750, Inside = 415, BelowAvatar = 50;

static int Sum(const BattleRoundRecordInfo& record, RecordUIType tab) {
  return tab == RecordUIType::Attack ? record.TotalAttackDamage : tab == RecordUIType::Hit ? record.TotalHitDamage : 0;
}

// ---- a unit ----

void BattleRoundRecordItem::UpdateRecordItemUI(
    RecordUIType RefreshUIType, int MaxGaugeValue, const BattleRoundRecordInfo& TempRecordInfo) {
  CurrentRecordInfo = TempRecordInfo;
  const RecordCardInfo& shown = TempRecordInfo.CharacterCardInfo;
  const auto card = TBL::CARDDATA_TABLE::FindById(shown.CardID);
  const auto frame = card ? TBL::CARDRATINGFRAMEDATA_TABLE::FindById(card->CardRating) : nullptr;
  if (!frame) return;
  IconRatingBG->sprite = frame->BattleCardRatingBG;
  IconRatingFrame->sprite = frame->BattleCardRatingFrame;
  Icon->sprite = TBL::CardPicture(shown.CardID, TBL::CardLook::Small, shown.CardGrade);
  for (int i = 0; i < static_cast<int>(StarIcons.size()); ++i) StarIcons[i]->SetShown(i < shown.CardGrade);
  const auto most = static_cast<float>(MaxGaugeValue);
  const int sum = Sum(TempRecordInfo, RefreshUIType);
  const int by_skills = RefreshUIType == RecordUIType::Attack ? TempRecordInfo.SkillAttackDamage : 0;
  ValueText->text = RefreshUIType == RecordUIType::None ? "" : engine::ToText(sum);
  Gauge_1->fill = by_skills > 0 ? static_cast<float>(sum) / most : 0;
  Gauge_2->fill = static_cast<float>(sum - by_skills) / most;
  FallenMark->SetActive(TempRecordInfo.Fallen);
}

void BattleRoundRecordItem::ResetRecordInfoUI() {
  ValueText->text = "";
  Gauge_1->fill = Gauge_2->fill = 0;
}

void BattleRoundRecordItem::OnClickCardIcon() {
  const Ref<BattleUI> screen = Battle().battleUI;
  screen->CloseCardInfoTooltip();
  const RecordCardInfo& shown = CurrentRecordInfo.CharacterCardInfo;
  List<TooltipCardSupportInfo> supports;
  for (const RecordCardInfo& support : CurrentRecordInfo.SuppordCards)
    supports.push_back({support.CardID, support.CardGrade, support.CardLevel});
  screen->ShowCardInfoTooltip(shown.CardID, shown.CardGrade, shown.CardLevel, supports, CurrentRecordInfo.IsEnemy, 0,
      {screen, [screen] { screen->OpenBattleRoundRecordUI(); }});
  screen->CloseBattleRoundRecordUI();
}

// ---- the two halves ----

struct BattleRoundRecord::Side {
  Shared<BattleUserInfo> user;
  RecordUIType tab;
  Label& name;
  const List<Ref<BattleRoundRecordItem>>& rows;
  SceneObject &nothing, &attack, &hit;
  int& most;
};
BattleRoundRecord::Side BattleRoundRecord::Mine() {
  return {Battle().GetMyBattleUserInfo(), MyRecordUIType, *MyNickNameText, MyRecordItemList, *MyNothing,
      *MyAttackTab_On, *MyHitTab_On, my_most_};
}
BattleRoundRecord::Side BattleRoundRecord::Other() {
  return {Battle().GetAnotherBattleUserInfo(), AnotherRecordUIType, *AnotherNickNameText, AnotherRecordItemList,
      *AnotherNothing, *AnotherAttackTab_On, *AnotherHitTab_On, other_most_};
}

static void MakeRows(SceneObject& parent, List<Ref<BattleRoundRecordItem>>& rows) {
  for (int i = 0; i < Rows; ++i) {
    const Ref<SceneObject> made = PrefabConstData::Make("BattleRoundRecordItem", parent);
    if (!made) return;
    made->SetActive(false);
    rows.push_back(made->Get<BattleRoundRecordItem>());
  }
}

void BattleRoundRecord::OnStart() {
  BackGround->SetShown(false);
  MyRecordUIType = AnotherRecordUIType = RecordUIType::Attack;
  const Canvas& canvas = *GameManager::Instance().UICanvas;
  const Ref<SoulStoneObject> stone = Battle().MySoulStoneObject;
  const Ref<SceneObject> avatar = stone ? stone->GetAvatarEffectDummyTransform(AvatarEffectDummy::FX_Hit) : nullptr;
  const float y =
      avatar ? canvas.ToLocal(canvas.object(), Camera::Main()->ToScreen(engine::WorldPosition(*avatar))).y : 0;
  for (const Ref<SceneObject>& half : {MyInfoBG, AnotherInfoBG}) {
    half->position = Vector3{half->position->x, y - BelowAvatar, half->position->z};
    half->SetActive(false);  // a closed half lies beside the page, where a wide screen would show it
  }
  MakeRows(*MyRecordItems, MyRecordItemList);
  const bool other = !BattleManager::IsMaze() || UI().IsSimulateMode;
  AnotherRecordInfoObject->SetActive(other);
  if (other) MakeRows(*AnotherRecordItems, AnotherRecordItemList);
  RefreshUI();
}

void BattleRoundRecord::OnFrame() {
  if (ShowRecordUI && Battle().m_eCurrentBattleState == BattleGameState::Play &&
      engine::Clock::now - PrevRefreshTime >= RefreshTime)
    RefreshUI();
}

void BattleRoundRecord::RefreshUI() {
  Refresh(Mine());
  if (AnotherRecordInfoObject->active()) Refresh(Other());
  PrevRefreshTime = engine::Clock::now;
}

void BattleRoundRecord::Refresh(const Side& side) {
  List<BattleRoundRecordInfo> records;
  if (side.user)
    records = side.tab == RecordUIType::Attack ? side.user->GetFinalSortAttackDamageOrder()
                                               : side.user->GetFinalSortHitDamageOrder();
  side.name.text = side.user ? side.user->NickName : "";
  side.most = records.empty() ? 0 : Sum(records.front(), side.tab);
  for (size_t i = 0; i < side.rows.size(); ++i) {
    const bool shown = i < records.size() && Sum(records[i], side.tab) > 0;
    side.rows[i]->SetShown(shown);
    if (shown) side.rows[i]->UpdateRecordItemUI(side.tab, side.most, records[i]);
  }
  side.nothing.SetActive(side.most == 0);
  side.attack.SetActive(side.tab == RecordUIType::Attack);
  side.hit.SetActive(side.tab == RecordUIType::Hit);
  Compare();
}

// Each half's gauges are full at its own greatest value. Their length makes the values of both halves comparable.
void BattleRoundRecord::Compare() {
  const auto most = static_cast<float>(std::max({my_most_, other_most_, 1}));
  for (const Side& side : {Mine(), Other()})
    for (const Ref<BattleRoundRecordItem>& row : side.rows)
      row->Gauges->anchorMax = Vector2{static_cast<float>(side.most) / most, 1};
}

void BattleRoundRecord::ShowMine(RecordUIType tab) {
  if (std::exchange(MyRecordUIType, tab) != tab) Refresh(Mine());
}
void BattleRoundRecord::ShowOther(RecordUIType tab) {
  if (std::exchange(AnotherRecordUIType, tab) != tab) Refresh(Other());
}

void BattleRoundRecord::ResetRecordGauge() {
  for (const auto& rows : {MyRecordItemList, AnotherRecordItemList})
    for (const Ref<BattleRoundRecordItem>& row : rows)
      if (row->object().active()) row->ResetRecordInfoUI();
  PrevRefreshTime = engine::Clock::now;
}

// ---- opening and closing ----

void BattleRoundRecord::SetVisibleRecordUI(bool Visible) {
  ShowRecordUI = Visible;
  BackGround->SetShown(Visible);
  if (Visible)
    RefreshUI();
  else
    PrevRefreshTime = 0;
  PlayShowUI(Visible);
}

void BattleRoundRecord::OnClickBackground() {
  if (!PlayUIMoveEffect) SetVisibleRecordUI(false);
}

void BattleRoundRecord::PlayShowUI(bool opens) {
  const float from = opens ? Outside : Inside, to = opens ? Inside : Outside;
  if (slide_) slide_->Complete();
  Motion& slide = Motion::Sequence(this);
  slide_ = &slide;
  const auto move = [&](SceneObject& half, float side) {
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
