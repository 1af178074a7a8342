// Units come and go, and the server's events of them.
#include <algorithm>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle/battle_manager.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/card.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/slot.h"
#include "net/network_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"

using namespace NetworkVeltrane;
using NetworkVeltrane::NetworkManager;

static constexpr Vector3 FacesSouth{0, 180, 0};

// ---- the server's events ------------------------------------------------------------------

void BattleManager::AddBattleCommandPacket(BattleCommand command, float playTime, std::shared_ptr<const void> packet) {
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

// ---- a unit -------------------------------------------------------------------------------

static void AddStats(BattleCharacter& unit, const auto& row) {
  const std::pair<CharacterStat, float> stats[] = {{CharacterStat::MaxHP, row.MaxHP}, {CharacterStat::MaxSP, row.MaxSp},
      {CharacterStat::StartSP, row.StartSp}, {CharacterStat::MoveSpeed, row.MoveSpeed},
      {CharacterStat::AttackDamage, row.AttackDamage}, {CharacterStat::Amor, row.Armor},
      {CharacterStat::SkillAmor, row.SkillArmor}, {CharacterStat::CriticalStrikeChance, row.CriticalStrikeChance},
      {CharacterStat::CriticalDamage, row.CriticalDamage}};
  for (const auto& [stat, value] : stats) unit.AddOriginStat(stat, value);
  unit.AddExtendStat(CharacterStat::AttackSpeed, row.AttackSpeed);
  unit.AttackRange += static_cast<float>(row.Range);
  if (!BattleManager::Instance().IsJudge()) return;
  for (const int id : row.BuffList)
    if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id)) unit.TakeBuff(id, buff->ApplyValue, true);
}

Ref<BattleCharacter> BattleManager::CreateCharacter(int characterID, int cardID, int cardGrade, int cardLevel) {
  const auto common = TBL::CHARACTERCOMMONDATA_TABLE::FindById(cardID);
  const auto card = TBL::CARDDATA_TABLE::FindById(cardID);
  const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(cardID, cardGrade));
  if (!common || !grade || common->PrefabPath.empty() || GetCharacter(characterID)) return nullptr;
  const bool monster = common->CharacterType == E_CHARACTERTYPE::MonsterType;
  if (!monster && (!card || card->CardType != E_CARDTYPE::Character)) return nullptr;
  const Ref<BattleCharacter> made = ObjectPoolManager::Instance().GetCharacterObj(cardID);
  if (!made) return nullptr;

  static_cast<BattleCharacterValues&>(*made) = {};
  made->CardID = cardID, made->CardGrade = made->StarCount = cardGrade, made->CardLevel = cardLevel;
  made->CharacterID = characterID;
  made->Gender = monster ? 0 : card->Gender;
  made->LastCharacter = false;
  made->AttackRange = 0;
  made->InitializeInfo();
  made->AddOriginStat(CharacterStat::IncreaseSP, 10);
  made->AddOriginStat(CharacterStat::AttackSpeed, 1);
  AddStats(*made, *grade);
  if (const auto level =
          cardLevel < 2 ? nullptr : TBL::CHARACTERLEVELDATA_TABLE::FindById(TBL::LevelKey(cardID, cardLevel)))
    AddStats(*made, *level);
  m_listCharacterInfo.push_back(made);
  made->object().SetActive(!monster);  // monsters show themselves when the fight begins
  made->AnimationReset();
  made->SetShadow(shadow);
  made->object().rotation = Vector3();
  return made;
}

void BattleManager::ApplyUserMasterySkillToCharacterStat(
    Ref<BattleCharacter> ApplyCharacter, bool IsMonster, bool IsBossMonster) {
  using enum E_MASTERYTYPE;
  if (!ApplyCharacter) return;
  const auto user = IsMonster ? GetMyBattleUserInfo() : GetMasteryOwner(*ApplyCharacter);
  if (!user) return;
  BattleCharacter& unit = *ApplyCharacter;
  for (const int id : user->MasterySkills) {
    const auto detail = TBL::MASTERYDETAILDATA_TABLE::FindById(id);
    const auto mastery = detail ? TBL::MASTERYDATA_TABLE::FindById(detail->MasteryNo) : nullptr;
    if (!mastery) continue;
    const E_MASTERYTYPE type = mastery->MasteryType;
    const TBL::MasteryEffect effect = TBL::EffectOf(type, detail->ApplyValue);
    const auto raise = [&](CharacterStat stat) {
      unit.AddOriginStat(stat, effect.On(unit.GetCharacterStatValue(stat)));
    };
    if (IsMonster) {
      if (type == (IsBossMonster ? BossMonsterDefense_Decrease : MonsterDefense_Decrease)) raise(CharacterStat::Amor);
      continue;
    }
    switch (type) {
      case CharacterCard_HP_UP: raise(CharacterStat::MaxHP); break;
      case CharacterCard_Attack_UP: raise(CharacterStat::AttackDamage); break;
      case CharacterCard_CriticalChance_UP: raise(CharacterStat::CriticalStrikeChance); break;
      case CharacterCard_CriticalDamage_UP: raise(CharacterStat::CriticalDamage); break;
      case CharacterCard_Amor_UP: raise(CharacterStat::Amor); break;
      case CharacterCard_SkillAmor_UP: raise(CharacterStat::SkillAmor); break;
      case CharacterCard_AttackSpeed_UP:
        unit.AddExtendStat(CharacterStat::AttackSpeed,
            effect.On(unit.m_arrExtendStat[static_cast<size_t>(CharacterStat::AttackSpeed)]));
        unit.UpdateAttackSpeed();
        break;
      default: break;
    }
  }
}

// ---- entering -----------------------------------------------------------------------------

// A unit as the server describes it, on a cell; none when it can't be made.
Ref<BattleCharacter> BattleManager::Enter(const NetworkVeltrane::CharacterInfo& entry, int cell) {
  const NetworkManager& network = NetworkManager::Instance();
  const auto card = entry.CharacterCard()->BattleCard();
  const auto made = CreateCharacter(entry.CharacterID(), card->CardID(), card->CardGrade(), card->CardLevel());
  if (!made) return nullptr;
  const bool monster = entry.Monster(), mine = entry.UAID() == network.AccountUID;
  const BattleTeamType team = network.BattleTeamType;
  SetWorldPosition(made->object(), GridManager::Instance().GetBattleZoneCellPosition(cell));
  made->Enemy = monster || (!IsCoop() && !mine);
  made->TeamType = !made->Enemy ? team : team == BattleTeamType::Red ? BattleTeamType::Blue : BattleTeamType::Red;
  made->BattleAllianceType = made->Enemy ? AllianceType::Enemy : mine ? AllianceType::Mine : AllianceType::Alience;
  if (made->Enemy || !mine) made->object().rotation = FacesSouth;
  if (!IsMaze()) return made->SetActivePVEAIProcess(false, 0, 0, 0, 0), made;

  constexpr int BossClass = 8;
  const auto row = TBL::CARDDATA_TABLE::FindById(card->CardID());
  made->BossMonster = monster && row && row->CardClassType == BossClass;
  made->CurrentGridIndex = entry.PositionIndex();
  ApplyUserMasterySkillToCharacterStat(made, monster, made->BossMonster);
  made->SetActivePVEAIProcess(true, card->CardID(), card->CardGrade(), card->CardLevel(), 1);
  return made;
}

// What lies on its card, and what the server adds to that.
void BattleManager::Equip(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry) {
  List<int> given;
  if (!entry.Monster()) {
    unit.InitializeBattleData();
    for (const auto* card : entry.CharacterCard()->SupportCards())
      unit.SupportCards.emplace_back(card->CardID(), card->CardGrade(), card->CardLevel(), E_CARDTYPE::Support);
    if (!unit.SupportCards.empty()) given = unit.SetApplySupportCard();
  }
  if (IsMaze()) return;
  const bool shows_icons = NetworkManager::Instance().BattleZoneType == BattleZoneType::AIEventMode;
  for (const int id : entry.BuffList()) {
    const auto buff = std::ranges::count(given, id) ? nullptr : TBL::BUFFDATA_TABLE::FindById(id);
    if (!buff) continue;
    unit.TakeBuff(id, buff->ApplyValue, true);
    if (shows_icons && !entry.Monster() && !buff->BuffIconPath.empty()) unit.AddBuffIconHUD(buff->BuffIconPath);
  }
}

static void TakeOver(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry, bool new_rule) {
  unit.RefreshCharacterHP(entry.MaxHP(), entry.MaxHP(), 0, new_rule);
  unit.RefreshCharacterSP(entry.SP(), entry.MaxSP());
  unit.UpdateAttackSpeed();
}

static void ShowSummonEffect(const BattleCharacter& unit) {
  const auto own = unit.DicEffectName.find(CharacterEffect::CH_EFFECT_TYPE::Summons);
  const std::string& name =
      unit.SummonEffectName.empty() && own != unit.DicEffectName.end() ? own->second : unit.SummonEffectName;
  if (!name.empty()) ObjectPoolManager::Instance().ShowEffect(name, WorldPosition(unit.object()));
}

// Monsters come first, in a list of their own. The players' list shows them.
void BattleManager::ShowWaitingUnits(engine::Callback<BattleCharacter&> then) {
  for (const Ref<BattleCharacter>& unit : List<Ref<BattleCharacter>>(m_listCharacterInfo)) {
    unit->object().SetActive(true);
    unit->InitializeBattleData();
    then(*unit);
  }
}

void BattleManager::RecvCreateCharacter(const S2C_Battle_Zone_Create_Character& RecvData) {
  if (!GetMyBattleUserInfo()) return;
  if (battleUI)
    for (const Ref<Slot>& cell : battleUI->UIWorldSlotList)
      if (cell->IsEnemyBattleSlot()) cell->ResetCardInfo(), cell->RefreshCard(false);

  const auto entries = RecvData.CreateCharacterInfos();
  if (entries.empty()) return;
  const bool monsters_first = entries[0]->Monster();
  if (!monsters_first) {
    ShowWaitingUnits([](BattleCharacter& unit) {
      unit.RefreshCharacterHP(unit.HP, unit.MaxHP, 0, true);
      if (unit.BossMonster && unit.CharacterHUD) unit.CharacterHUD->object().SetActive(false);  // the gauge shows it
    });
    PlayCameraZoom(CameraZoomType::BattlePlay);
  }

  List<int> monster_cells;
  for (const auto* entry : entries) {
    const Ref<BattleCharacter> unit = Enter(*entry, entry->PositionIndex());
    if (!unit) continue;
    unit->CurrentGridIndex = entry->PositionIndex();
    unit->ResetFlashEffect();
    Equip(*unit, *entry);
    TakeOver(*unit, *entry, true);
    if (!battleUI) continue;
    if (entry->Monster()) {
      PlaceMonsterCard(*unit);
      monster_cells.push_back(entry->PositionIndex());
    } else {
      SaveCard(*unit);
    }
  }
  if (!monsters_first)
    for (const Ref<BattleCharacter>& unit : m_listCharacterInfo) ShowSummonEffect(*unit);
  else if (!monster_cells.empty())
    StartRoutine(MonsterCardCreateEffect(monster_cells));
  const bool any_monster = std::ranges::any_of(entries, [](const auto* entry) { return entry->Monster(); });
  if (any_monster || IsMaze() || !battleUI) return;
  if (BattleRoundLimitTime > 0) battleUI->RefreshBattleTimeText(static_cast<int>(BattleRoundLimitTime));
  battleUI->PlayRoundFightEffect();
}

// Its card lies on the field until the fight begins, and is turned up in a moment.
void BattleManager::PlaceMonsterCard(const BattleCharacter& unit) {
  const Ref<Slot> cell = SlotAt(CardSlotType::Battle, unit.CurrentGridIndex);
  if (!cell) return;
  cell->card->SetCard({unit.CardID, unit.CardGrade, unit.CardLevel, E_CARDTYPE::Monster}, true, true);
  cell->SetCardInfo(unit.CardID, unit.CardGrade, unit.CardLevel, E_CARDTYPE::Monster);
  cell->card->object().SetActive(false);
}

// The cards go back to their cells when the round is over; supports are used up.
void BattleManager::SaveCard(const BattleCharacter& unit) {
  const Ref<Slot> cell = SlotAt(CardSlotType::Battle, unit.CurrentGridIndex);
  if (!cell) return;
  GameManager& saved = GameManager::Instance();
  const ResetCardData card{cell, {unit.CardID, unit.CardGrade, unit.CardLevel, E_CARDTYPE::Character}};
  if (unit.Enemy) return saved.PartnerResetDataList.push_back(card);
  saved.MyResetDataList.push_back(card);
  cell->SupportCard.clear();
  cell->RefreshCard(false);
}

// For who comes back into a fight. The server corrects the health that is shown full here.
void BattleManager::RecvEnterCharacter(const S2C_Battle_Zone_Enter_Character& RecvData) {
  const auto entries = RecvData.CharacterInfos();
  if (!GetMyBattleUserInfo() || entries.empty()) return;
  if (!entries[0]->CreateCharacterInfo()->Monster())
    ShowWaitingUnits([](BattleCharacter& unit) { ShowSummonEffect(unit); });
  for (const auto* one : entries) {
    const auto entry = one->CreateCharacterInfo();
    const Ref<BattleCharacter> unit = Enter(*entry, one->CurPosition());
    if (!unit) continue;
    if (!entry->Monster()) Equip(*unit, *entry);
    TakeOver(*unit, *entry, false);
    ShowSummonEffect(*unit);
    if (unit->BossMonster) ShowBossMonsterEntry();
  }
}

// ---- leaving ------------------------------------------------------------------------------

void BattleManager::CharacterDie(int characterID, int cellIndex, bool /*suicideBombing*/, int soulPoint, int uaid) {
  const Ref<BattleCharacter> dying = GetCharacter(characterID);
  if (!dying) return;
  constexpr int TutorialSoulPoint = 12;
  dying->SetPosition(cellIndex);
  dying->SetDie(false, IsTutorial() ? TutorialSoulPoint : soulPoint, uaid);
  for (const auto& user : m_BattleUserInfo) user->SetBattleRoundRecordFallen(characterID);
  const auto [allies, enemies] = GetLiveCharacterCount();
  if (dying->Enemy) dying->LastCharacter = enemies == 0;
  if (IsMaze() || IsCoop()) dying->LastAllianceCharacter = allies == 0;
}

void BattleManager::ReleaseAllCharacter() {
  const List<Ref<BattleCharacter>> units = std::exchange(m_listCharacterInfo, {});
  for (const Ref<BattleCharacter>& unit : units) {
    if (IsMaze()) unit->SetActivePVEAIProcess(false, 0, 0, 0, 0);
    unit->ReleaseAllApplyBuff();
    unit->DeleteAllApplyBuff();
    unit->DeleteAllOneApplyBuff();
    if (unit->CharacterHUD) unit->CharacterHUD->object().Destroy();
    if (unit->Type == OBJ_TYPE::CHARACTER || unit->Type == OBJ_TYPE::MONSTER) unit->ReturnObj();
  }
}

void BattleManager::SetApplyBurningBuff() {
  const int id = VeltraneApp::Instance().GetGameConstantDataIntValue("BurningTime_ApplyBuffID");
  const auto buff = id > 0 ? TBL::BUFFDATA_TABLE::FindById(id) : nullptr;
  if (!buff) return;
  for (const Ref<BattleCharacter>& unit : m_listCharacterInfo)
    if (unit->Live) unit->TakeBuff(id, buff->ApplyValue, true);
}
