// Units that enter and leave the battle, and the queue of the server's messages about them.
#include <algorithm>

#include "app/veltrane_app.h"
#include "battle/grid_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_seconds.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/card.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/slot.h"
#include "protocol/battle_character_generated.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"

using namespace NetworkVeltrane;

// ---- the server's messages about a fight ----

void BattleManager::AddBattleCommandPacket(BattleCommand command, float play_time, std::shared_ptr<const void> packet) {
  if (command != BattleCommand::NONE && packet && awaited_states_ == 0)
    m_ConQueueBattleCommandPacket.push_back({command, play_time, std::move(packet)});
}

// Applies the queued messages in their order. If a message is for a unit that doesn't exist, drops this message, and
// applies the remaining ones in the next fixed step.
void BattleManager::ProcessBattleCommandPacket() {
  constexpr float LongestDelay = 1;  // seconds; older events change the units, but their effects are not shown
  // An event may be this many seconds ahead of the client's clock. When a player returns to a fight, the server sends
  // the health that units have already lost as damage one second ahead.
  constexpr float LongestLead = 1.5f;
  bool applied = true;
  while (applied && !m_ConQueueBattleCommandPacket.empty()) {
    // The server sends each event when it happens. So if the newest event is far ahead of this client's clock, the
    // clock is late, because the message that began the fight was held back on its way.
    const float newest_time = ClampedBattleSeconds(m_ConQueueBattleCommandPacket.back().m_fPlayTime);
    if (newest_time - fBattlePlayTime > LongestLead) fBattlePlayTime = newest_time;
    const BattleCommandInfo event = std::move(m_ConQueueBattleCommandPacket.front());
    m_ConQueueBattleCommandPacket.pop_front();
    // If an event is slightly ahead of the clock, the clock is late, too, for example because a slow connection delayed
    // the start of the fight. Units would then not show skill damage and healing until the fight ends. These two events
    // must not set the clock themselves: the health that units have already lost is also sent as skill damage.
    using enum BattleCommand;
    if (event.m_eBattleCommand != TAKESKILLDAMAGE && event.m_eBattleCommand != TAKEHP)
      fBattlePlayTime = std::max(fBattlePlayTime, ClampedBattleSeconds(event.m_fPlayTime));
    IsCatchingUp = fBattlePlayTime - event.m_fPlayTime > LongestDelay;
    applied = event.Apply();
  }
  IsCatchingUp = false;
}

// ---- entering ----

static void ShowSummonEffect(BattleCharacter& unit) {
  if (auto* const figure = dynamic_cast<BattleFigure*>(&unit)) figure->ShowSummonEffect();
}

static void ClearEnemyCells(const BattleUI& screen) {
  for (const Ref<Slot>& cell : screen.UIWorldSlotList)
    if (cell->IsEnemyBattleSlot()) {
      cell->ResetCardInfo();
      cell->RefreshCard(false);
    }
}

void BattleManager::RecvCreateCharacter(const S2C_Battle_Zone_Create_Character& data) {
  if (!GetMyBattleUserInfo() || awaited_states_ > 0) return;
  if (battleUI) ClearEnemyCells(*battleUI);
  const auto entries = data.CreateCharacterInfos();
  // A message contains either monsters or the units of players. It is empty if the players have placed no units.
  const bool has_monsters = !entries.empty() && entries[0]->Monster();
  if (has_monsters) {
    AddMonsters(data);
    return;
  }

  // If the player has reconnected, RestoreCards has already added the other player's cards to PartnerResetDataList.
  // SaveCardForNextRound adds them again below, so the list must be cleared.
  GameManager::Instance().PartnerResetDataList.clear();
  // Until now, the monsters' cards were visible, but not the monsters themselves.
  ShowAllUnits([](BattleCharacter& unit) {
    unit.RefreshCharacterHP(unit.HP, unit.MaxHP, 0, true);
    const Ref<HUD> bar = HUD::Of(&unit);
    if (unit.BossMonster && bar) bar->SetObjectActive(false);  // the large gauge on the screen shows the boss's life
  });
  PlayCameraZoom(CameraZoomType::BattlePlay);
  for (const auto* entry : entries) {
    const Ref<BattleCharacter> unit = AddUnit(*entry);
    if (unit && battleUI) SaveCardForNextRound(*unit);
  }
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo) ShowSummonEffect(*unit);
  if (entries.empty() || IsMaze() || !battleUI) return;
  if (BattleRoundLimitTime > 0) battleUI->RefreshBattleTimeText(static_cast<int>(BattleRoundLimitTime));
  battleUI->PlayRoundFightEffect();
}

// Creates the monsters of the next fight. Until the fight begins, only their cards are visible.
void BattleManager::AddMonsters(const S2C_Battle_Zone_Create_Character& message) {
  List<int> cells;
  for (const auto* entry : message.CreateCharacterInfos()) {
    const Ref<BattleCharacter> monster = AddUnit(*entry);
    if (!monster || !battleUI) continue;
    PlaceMonsterCard(*monster);
    cells.push_back(entry->PositionIndex());
  }
  if (!cells.empty()) StartRoutine(MonsterCardCreateEffect(cells));
}

// Puts a monster's card on its cell. The card stays hidden until MonsterCardCreateEffect shows it.
void BattleManager::PlaceMonsterCard(const BattleCharacter& unit) {
  const Ref<Slot> cell = SlotAt(CardSlotType::Battle, unit.CurrentGridIndex);
  if (!cell) return;
  cell->card->SetCard({unit.CardID, unit.CardGrade, unit.CardLevel, E_CARDTYPE::Monster}, true, true);
  cell->SetCardInfo(unit.CardID, unit.CardGrade, unit.CardLevel, E_CARDTYPE::Monster);
  cell->card->SetObjectActive(false);
}

// Saves the unit's card, so that it can be put back on its cell after the round. Removes the support cards of allies,
// since they last for only one round.
void BattleManager::SaveCardForNextRound(const BattleCharacter& unit) {
  const Ref<Slot> cell = SlotAt(CardSlotType::Battle, unit.CurrentGridIndex);
  if (!cell) return;
  GameManager& game_manager = GameManager::Instance();
  const ResetCardData card{cell, {unit.CardID, unit.CardGrade, unit.CardLevel, E_CARDTYPE::Character}};
  if (unit.Enemy) {  // in duels, PartnerResetDataList is used for the opponent's cards
    game_manager.PartnerResetDataList.push_back(card);
    return;
  }
  game_manager.MyResetDataList.push_back(card);
  cell->SupportCard.clear();
  cell->RefreshCard(false);
}

// Creates the units for a player who reconnects during a fight.
void BattleManager::RecvEnterCharacter(const S2C_Battle_Zone_Enter_Character& data) {
  const auto entries = data.CharacterInfos();
  if (!GetMyBattleUserInfo() || entries.empty()) return;
  if (!entries[0]->CreateCharacterInfo()->Monster())
    ShowAllUnits([](BattleCharacter& unit) { ShowSummonEffect(unit); });
  for (const auto* info : entries) {
    const auto entry = info->CreateCharacterInfo();
    const Ref<BattleCharacter> unit = CreateAndPlaceUnit(*entry, info->CurPosition());
    if (!unit) continue;
    if (!entry->Monster()) GiveCardsAndBuffs(*unit, *entry);
    // Gives the unit full health. The server then reports the lost health as damage.
    FillHealthAndSetSkillPoints(*unit, *entry, /*update_tick_marks=*/false);
    ShowSummonEffect(*unit);
    if (unit->BossMonster) MoveBossToField();
  }
}

// ---- leaving ----

void BattleManager::ReleaseAllCharacter() {
  const List<Ref<BattleCharacter>> units = std::exchange(m_listCharacterInfo, {});
  for (const Ref<BattleCharacter>& unit : units) {
    if (IsMaze()) unit->SetActivePVEAIProcess(/*is_active=*/false, 0, 0, 0, 0);
    unit->ReleaseAllApplyBuff();
    unit->DeleteAllApplyBuff();
    unit->DeleteAllOneApplyBuff();
    if (const Ref<HUD> bar = HUD::Of(unit)) bar->object().Destroy();
    if (unit->Type == OBJ_TYPE::CHARACTER || unit->Type == OBJ_TYPE::MONSTER) unit->ReturnObj();
  }
}

// ---- not used at present ----

// Gives all units the buff for the "burning time" late in a fight.
void BattleManager::SetApplyBurningBuff() {
  const int id = VeltraneApp::Instance().GetGameConstantDataIntValue("BurningTime_ApplyBuffID");
  const auto buff = id > 0 ? TBL::BUFFDATA_TABLE::FindById(id) : nullptr;
  if (!buff) return;
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->Live) unit->TakeBuff(id, buff->ApplyValue, true);
}
