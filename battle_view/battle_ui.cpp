// The part of BattleUI that creates the battle's screen, and shows the cells of the field.
#include "battle_view/battle_ui.h"

#include "battle/object_pool_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_round_record.h"
#include "battle_view/card.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/effect_unit.h"
#include "battle_view/skill_effects.h"
#include "battle_view/slot.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/step_gauge.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/mode_tables.h"
#include "ui/ui_manager.h"

COMPONENT(BattleUI, PageUI) {
  FIELDS(SkillCheckerPanel, AttackRangeCheckerPanel, UIWorldSlotPanel, SkillChecker, AttackRangeChecker, tempcard,
      UICanvas, UICanvaseSafeArea, start, wait, waitEnd, bonusWait, SoulPointEvent, CardCreateEvent,
      CardEffectPreLoadList, BattleEtcEffectObject, BattleEtcLowLayerObject, CutSceneEffectObject, TouchBlock, roundBg)
  FIELDS(Timer, TimerGauge, TimeNormalIcon, TimeWarningIcon, TimerEffectIcon, TimeIconText, BattleTimeText, RoundText,
      HardRoundImage, CurrentRoundTypeIcon, PVE_BossRoundInfo, NextRoundTypeImages, RoundReward, RoundReward_GoldText)
  FIELDS(MyEnergyGauge, MyEnergyGauge_Effect, MyEnergyText, EnemyInfoWindow, EnemyUserInfo, EnemyEnergyGauge,
      EnemyEnergyGauge_Effect, EnemyEnergyText, EnemyNickNameText, EnemyCardCountText, BossInfoWindow, BossImage,
      BossName, BossHPGauge)
  OPTIONAL(MyAvatarImage, EnemyAvatarImage, EnemyLevelIcon, EnemyLevelText, PartnerEnergyGauge)
  FIELDS(MySoulPointGauge, MySoulPointInfoText, MySoulPointChangeEffectText, MySoulPointGaugeOn, CardCreateGaugeOn,
      MySoulPointChargeOn, MySoulPointChargeInfo, EnemySoulChargeInfo, EnemySoulPointInfoText,
      EnemySoulPointChangeEffectText, EnemySoulChargeInfoText, EnemySoulPointIcons, EnemySoulChargeIcons)
  OPTIONAL(RecvSoulPointEffect)
  FIELDS(CoopModeCharacterBatchInfo, CoopModeCharacterBatch_On, CoopModeCharacterBatch_Enable,
      CoopModeCharacterBatch_Disable, BattleArrangeInfoText)
  OPTIONAL(CoopField)
  FIELDS(AutoButton, TimerSkipButton, PlayTimeScaleButton, GiveupButton, AutoButtonImage_ON, AutoEnableEffect,
      TimerSkipImage, TimeScaleButtonOn, TimeScaleButtonEffect, MyMenu, EmoticonMenu, NolloMenuBG, NolloMenuBGEvent,
      MyEmoticonPositionObject, UserEmoticonPositionObject, UsedUtilCardObject, RecordCall, RecordCallText)
  OPTIONAL(ShadowBtnText, CameraRotBtnText)
  CALLS(OnClickAutoButton, OnClickTimerSkipButton, OnClickPlayTimeScaleButton, OnClickExit, OnClickMySoulPointBubble,
      OnClickMyMenu_CardCreateButton, OnClickMyPortrait, OnClickRecordUIToggle, CloseNolloMenuUI, OnClickConsole,
      OnClickShadow, OnClickCameraPos, DisplayCameraRotX, OnClickFPS)
}

static constexpr int HandSlotCount = CardDragManager::HandSize;
static constexpr int ProductionSlotCount = 5;  // for drawn cards that don't fit into the hand
static constexpr int EffectCardCount = 10;     // size of CardEffectList, the pictures of falling cards
static constexpr float EffectCardScale = 0.7f;

static bool IsInSouth() { return Network().BattleLocationType != BattleLocationType::North; }

// ---- creating the screen ----

static void MakeSlots(const char* name_format, int count, SceneObject& parent, List<Ref<Slot>>& slots) {
  for (int i = 0; i < count; ++i) {
    const Ref<SceneObject> slot_object = PrefabConstData::Make("CardSlot", parent);
    if (!slot_object) return;
    slot_object->name = engine::Format(name_format, i);
    const Ref<Slot> slot = slot_object->Get<Slot>();
    slot->SlotIndex = i;
    slots.push_back(slot);
  }
}

// The marks show how many soul charges a player has bought. Adds copies of the first mark, until there is one for each
// soul charge that a player can have.
static void CompleteChargeMarks(List<Ref<Picture>>& marks) {
  List<Ref<SceneObject>> objects;
  for (const Ref<Picture>& mark : marks) objects.push_back(&mark->object());
  CompleteSoulGems(objects);
  for (size_t i = marks.size(); i < objects.size(); ++i) marks.push_back(objects[i]->Get<Picture>());
}

void BattleUI::OnStart() {
  Battle().battleUI = this;
  const CardDragManager& drag = *CardDragManager::Instance();
  MakeSlots("CardSlot_{0}", HandSlotCount, *drag.waitingTransform, UISlotList);
  MakeSlots("ProDuctionCardSlot_{0}", ProductionSlotCount, *drag.productionCardSlot, UIProductionSlotList);
  roundBg->SetObjectActive(false);
  m_fPlayTimeScale = 1;
  m_fMaxPlayTimeScale = 1.5f;
  RefreshPlayTimeScale(false);

  const bool is_tutorial = BattleManager::IsTutorial(), is_maze = BattleManager::IsMaze() && !is_tutorial,
             is_coop = BattleManager::IsCoop() && !is_tutorial;
  GiveupButton->SetObjectActive(!is_tutorial);
  RecordCall->parent()->SetActive(!is_tutorial);  // the button that opens BattleRoundRecord
  PlayTimeScaleButton->SetObjectActive(is_maze);
  EnemyInfoWindow->SetActive(!is_maze);
  const auto map = is_maze ? TBL::MAZEMAPDATA_TABLE::FindById(Network().BattleMapID) : nullptr;
  ShowPVEBossRoundInfo(is_maze, map ? map->MaxRound : 0);
  ShowRoundReward(is_coop);
  CompleteChargeMarks(MySoulPointChargeOn);
  CompleteChargeMarks(EnemySoulChargeIcons);
  MySoulPointChargeInfo->SetActive(!is_coop);
  EnemySoulChargeInfo->SetActive(!is_coop);
  CoopModeCharacterBatchInfo->SetActive(is_coop);
  if (CoopField) CoopField->SetActive(is_coop);
  if (is_coop && PartnerEnergyGauge) EnemyEnergyGauge = PartnerEnergyGauge;

  for (const std::string& path : CardEffectPreLoadList) {
    const engine::AssetRef effect = ResourceManager::Instance().LoadAsset(path, engine::AssetKind::Template);
    if (!effect) continue;
    ObjectPoolManager::Instance().AddEffectPool(effect, /*preload=*/true);
    CardEffectNameList.push_back(effect->name());
  }
  RefreshTimerGaugeType(TimerGaugeType::Normal);
  CloseNolloMenuUI();
  UseEmoticon = true;
}

// The lobby must not run at the speed that the player has chosen for the fights.
void BattleUI::OnDestroyed() { engine::Clock::scale = 1; }

// Returns whose cell this is. In co-op, the players have the cells at both ends of the field, and the monsters have
// those in the middle.
static WorldSlotType OwnerOf(int cell, int cells_per_side, int cell_count) {
  const bool is_south = IsInSouth(), in_south_part = cell < cells_per_side;
  if (!BattleManager::IsCoop()) return in_south_part == is_south ? WorldSlotType::Mine : WorldSlotType::Enemy;
  if (!in_south_part && cell < cell_count - cells_per_side) return WorldSlotType::Enemy;
  return in_south_part == is_south ? WorldSlotType::Mine : WorldSlotType::Alliance;
}

template <class T>
static void CopyInto(const Ref<SceneObject>& original, const Ref<SceneObject>& panel, int count, List<Ref<T>>& copies) {
  for (int i = 0; i < count; ++i) {
    SceneObject& copy = engine::Instantiate(*original, *panel);
    copy.SetActive(true);
    copies.push_back(copy.Get<T>());
  }
}

void BattleUI::RefreshBattleSlotSize(int map_id) {
  MyWorldSlotCount = TotalWorldSlotCount = 0;
  const auto map = TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(map_id);
  if (!map) return;
  BattleMapCommonDataTB = map;
  MyWorldSlotCount = map->BattleSlotCount;
  TotalWorldSlotCount = map->RowCount * map->ColumnCount;
  SceneObject& field = *UIWorldSlotPanel->parent();

  if (!UI().IsSimulateMode) {
    for (int i = 0; i < EffectCardCount; ++i) {
      SceneObject& copy = engine::Instantiate(*tempcard, field);
      copy.SetActive(false);
      copy.scale = Vector3{EffectCardScale, EffectCardScale, EffectCardScale};
      CardEffectList.push_back(copy.Get<Card>());
    }
    for (int row = 0; row < map->RowCount; ++row) EffectPosPivotList.push_back(&field.AddChild(engine::ToText(row)));
  }
  for (int cell = 0; cell < TotalWorldSlotCount; ++cell) {
    const Ref<SceneObject> slot_object = PrefabConstData::Make("CardBattleSlot", *UIWorldSlotPanel);
    if (!slot_object) break;
    slot_object->name = engine::Format("WorldCardSlot_{0}", cell);
    if (!IsInSouth()) slot_object->SetSiblingIndex(0);  // the player in the north sees the cells in reverse order
    const Ref<Slot> slot = slot_object->Get<Slot>();
    slot->SlotIndex = cell;
    slot->lineIndex = map->RowCount - 1 - cell / map->ColumnCount;
    slot->BattleSlotType = OwnerOf(cell, MyWorldSlotCount, TotalWorldSlotCount);
    UIWorldSlotList.push_back(slot);
  }
  CopyInto(SkillChecker, SkillCheckerPanel, TotalWorldSlotCount, SkillCheckerList);
  CopyInto(AttackRangeChecker, AttackRangeCheckerPanel, TotalWorldSlotCount, AttackRangeCheckerList);
  for (const Ref<SceneObject>& panel : {UIWorldSlotPanel, SkillCheckerPanel, AttackRangeCheckerPanel}) {
    panel->position = Vector3{map->SlotPos_X, map->SlotPos_Y, map->SlotPos_Z};
    const Ref<Grid> grid = panel->Get<Grid>();
    grid->cell = Vector2{map->SlotSizeWidth, map->SlotSizeHeight};
    grid->spacing = Vector2{map->SlotSpacing_X, map->SlotSpacing_Y};
  }
}

// ---- the field ----

// Calls a function for the mark (a SkillChecker or AttackRangeChecker) on each of the given cells. `marks` contains the
// marks of all cells. For the player in the north, they are in reverse order.
template <class T>
static void ForEachMark(const List<int>& cells, const List<Ref<T>>& marks, engine::Callback<T&> call) {
  if (cells.size() > marks.size()) return;
  const int count = static_cast<int>(marks.size());
  for (const int cell : cells)
    if (cell >= 0 && cell < count) call(*marks[IsInSouth() ? cell : count - 1 - cell]);
}

void BattleUI::SetSkillChecker(const List<int>& cells, bool hides_again) {
  SetSkillChecker(cells, Color{1, 0, 0, 1}, hides_again);
}
void BattleUI::SetSkillChecker(const List<int>& cells, const Color& color, bool hides_again) {
  ForEachMark<::SkillChecker>(
      cells, SkillCheckerList, [&](::SkillChecker& mark) { mark.SetChecker(hides_again, color); });
}
void BattleUI::RemoveSkillChecker() {
  for (const Ref<::SkillChecker>& mark : SkillCheckerList) mark->image->SetEnabled(false);
}
void BattleUI::SetAttackRangeChecker(const List<int>& cells) {
  ForEachMark<::AttackRangeChecker>(
      cells, AttackRangeCheckerList, [](::AttackRangeChecker& mark) { mark.SetAttackRangeChecker(true); });
}
void BattleUI::RemoveAttackRangeChecker() {
  for (const Ref<::AttackRangeChecker>& mark : AttackRangeCheckerList) mark->SetAttackRangeChecker(false);
}

int BattleUI::GetArrangement() const {
  return static_cast<int>(std::ranges::count_if(
      UIWorldSlotList, [](const Ref<Slot>& slot) { return slot->IsMyBattleSlot() && slot->m_CardInfo.IsValid(); }));
}

bool BattleUI::IsLastCharacterCard(const CardInfo& dragged_card) const {
  const auto is_character = [](const CardInfo& card) {
    return card.IsValid() && card.m_eCardType == E_CARDTYPE::Character;
  };
  const auto in_hand =
      std::ranges::count_if(UISlotList, [&](const Ref<Slot>& slot) { return is_character(slot->m_CardInfo); });
  // The sum includes dragged_card, so it is 1 if the player has no other character card.
  return is_character(dragged_card) && GetArrangement() + in_hand < 2;
}

void BattleUI::ResetCard() {
  for (const List<Ref<Slot>>& slots : {UIWorldSlotList, UISlotList})
    for (const Ref<Slot>& slot : slots) {
      slot->ResetCardInfo();
      slot->RefreshCard(false);
    }
}

Ref<Card> BattleUI::GetEffectCard() {
  if (CardEffectList.empty()) return nullptr;
  const Ref<Card> next = CardEffectList[effectIndex];
  effectIndex = (effectIndex + 1) % static_cast<int>(CardEffectList.size());
  return next;
}

void BattleUI::ResetSlotPointerEffect() {
  for (const Ref<Slot>& slot : UIWorldSlotList) slot->ResetPointerEffect();
}
