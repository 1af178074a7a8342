#include "battle/battle_manager.h"

#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::NetworkManager;

COMPONENT(BattleManager, Component) {}

Ref<BattleManager> BattleManager::Current() {
  if (!instance) instance = SceneObject::Root().GetInChildren<BattleManager>();
  return instance;
}
BattleManager& BattleManager::Instance() {
  if (!Current()) instance = &engine::Scenes::Active().AddChild("BattleManager").Add<BattleManager>();
  return *instance;
}

bool BattleManager::IsMaze() { return NetworkManager::Instance().BattleZoneType == BattleZoneType::PVE; }
bool BattleManager::IsCoop() {
  const BattleZoneType type = NetworkManager::Instance().BattleZoneType;
  return type == BattleZoneType::Coop_Friendly || type == BattleZoneType::Coop_Matching;
}
bool BattleManager::IsTutorial() { return UIManager::Instance().IsTutorial; }

void BattleManager::OnFixedStep() {
  if (m_eCurrentBattleState != BattleGameState::Play) return;
  m_bEnablePVEAIProcess ? ProcessPVEBattleAI() : ProcessBattleCommandPacket();
  fBattlePlayTime += engine::Clock::delta;
}

void BattleManager::AddBattleCommandPacket(
    BattleCommand command, float playTime, std::shared_ptr<const void> packet) {
  if (command != BattleCommand::NONE && packet)
    m_ConQueueBattleCommandPacket.push_back({command, playTime, std::move(packet)});
}

void BattleManager::ProcessBattleCommandPacket() {
  bool goes_on = true;
  while (goes_on && !m_ConQueueBattleCommandPacket.empty()) {
    const BattleCommandInfo event = std::move(m_ConQueueBattleCommandPacket.front());
    m_ConQueueBattleCommandPacket.pop_front();
    goes_on = event.Replay();
  }
}

// ---- units --------------------------------------------------------------------------------

Ref<BattleCharacter> BattleManager::GetCharacter(int characterID) const {
  for (const Ref<BattleCharacter>& one : m_listCharacterInfo)
    if (one->CharacterID == characterID) return one;
  return nullptr;
}

Ref<BattleCharacter> BattleManager::CreateCharacter(int characterID, int cardID, int cardGrade, int cardLevel) {
  const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(cardID, cardGrade));
  if (!TBL::CHARACTERCOMMONDATA_TABLE::FindById(cardID) || !grade || GetCharacter(characterID)) return nullptr;
  const Ref<BattleCharacter> made = ObjectPoolManager::Instance().GetCharacterObj(cardID);
  if (!made) return nullptr;
  static_cast<BattleCharacterValues&>(*made) = {};
  made->CharacterID = characterID;
  made->CardID = cardID, made->CardGrade = cardGrade, made->CardLevel = cardLevel;
  made->AttackRange = static_cast<float>(grade->Range);
  const std::pair<CharacterStat, float> stats[] = {{CharacterStat::MaxHP, grade->MaxHP},
      {CharacterStat::MaxSP, grade->MaxSp}, {CharacterStat::IncreaseSP, 10},
      {CharacterStat::MoveSpeed, grade->MoveSpeed}, {CharacterStat::AttackDamage, grade->AttackDamage},
      {CharacterStat::Amor, grade->Armor}, {CharacterStat::CriticalStrikeChance, grade->CriticalStrikeChance},
      {CharacterStat::CriticalDamage, grade->CriticalDamage}};
  for (const auto& [stat, value] : stats) made->AddOriginStat(stat, value);
  m_listCharacterInfo.push_back(made);
  return made;
}

void BattleManager::RecvCreateCharacter(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& RecvData) {
  const NetworkManager& network = NetworkManager::Instance();
  for (const auto* entry : RecvData.CreateCharacterInfos()) {
    const auto card = entry->CharacterCard()->BattleCard();
    const auto made = CreateCharacter(entry->CharacterID(), card->CardID(), card->CardGrade(), card->CardLevel());
    if (!made) continue;
    made->Enemy = entry->Monster() || entry->UAID() != network.AccountUID;
    made->SetPosition(entry->PositionIndex());
    made->m_pkBattleAIProcess.SetActiveProcess(IsMaze(), made, card->CardID(), card->CardGrade(), card->CardLevel());
    made->MaxSP = entry->MaxSP(), made->SP = entry->SP();
    made->RefreshCharacterHP(entry->MaxHP(), entry->MaxHP(), 0, false);
    made->InitBattleData = true;
  }
}

void BattleManager::CharacterDie(
    int characterID, int cellIndex, bool /*suicideBombing*/, int soulPoint, int uaid) {
  const Ref<BattleCharacter> dying = GetCharacter(characterID);
  if (!dying) return;
  dying->SetPosition(cellIndex);
  dying->SetDie(false, soulPoint, uaid);
}

// What a fallen unit is worth, with its owner's mastery.
int BattleManager::GetSoulPointPerPawnCharacter(const Shared<BattleUserInfo>& owner) const {
  const auto& row = CurrentBattleRoundResultDataTB;
  if (!row) return 0;
  const int points = IsMaze() ? row->PVE_SoulPointPerPawn : row->PVP_SoulPointPerPawn;
  return owner ? points + static_cast<int>(owner->GetApplyValueMasterySkillByType(E_MASTERYTYPE::SoulPointPerPawn_Plus))
               : points;
}
