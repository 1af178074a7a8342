// How units enter a fight, and how they die.
#include <algorithm>

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"

static constexpr Vector3 FacesSouth{0, 180, 0};

// ---- creating a unit ----

static void AddStats(BattleCharacter& unit, const auto& row) {
  const std::pair<CharacterStat, float> stats[] = {{CharacterStat::MaxHP, row.MaxHP}, {CharacterStat::MaxSP, row.MaxSp},
      {CharacterStat::StartSP, row.StartSp}, {CharacterStat::MoveSpeed, row.MoveSpeed},
      {CharacterStat::AttackDamage, row.AttackDamage}, {CharacterStat::Amor, row.Armor},
      {CharacterStat::SkillAmor, row.SkillArmor}, {CharacterStat::CriticalStrikeChance, row.CriticalStrikeChance},
      {CharacterStat::CriticalDamage, row.CriticalDamage}};
  for (const auto& [stat, value] : stats) unit.AddOriginStat(stat, value);
  unit.AddExtendStat(CharacterStat::AttackSpeed, row.AttackSpeed);
  unit.AttackRange += static_cast<float>(row.Range);
  if (!Fight::Instance().IsJudge()) return;
  for (const int id : row.BuffList)
    if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id)) unit.TakeBuff(id, buff->ApplyValue, true);
}

Ref<BattleCharacter> Fight::CreateCharacter(int characterID, int cardID, int cardGrade, int cardLevel) {
  const auto common = TBL::CHARACTERCOMMONDATA_TABLE::FindById(cardID);
  const auto card = TBL::CARDDATA_TABLE::FindById(cardID);
  const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(cardID, cardGrade));
  if (!common || !grade || common->PrefabPath.empty() || GetCharacter(characterID)) return nullptr;
  const bool monster = common->CharacterType == E_CHARACTERTYPE::MonsterType;
  if (!monster && (!card || card->CardType != E_CARDTYPE::Character)) return nullptr;
  const Ref<BattleCharacter> made = ObjectPoolManager::Instance().GetCharacterObj(cardID);
  if (!made) return nullptr;

  static_cast<BattleCharacterValues&>(*made) = {};
  made->AnimationReset();  // before it gets buffs, whose effects this would forget
  made->CardID = cardID;
  made->CardGrade = made->StarCount = cardGrade;
  made->CardLevel = cardLevel;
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
  made->SetObjectActive(!monster);  // monsters appear when the fight begins
  made->SetShadow(shadow);
  made->object().rotation = Vector3();
  return made;
}

void Fight::ApplyUserMasterySkillToCharacterStat(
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

// ---- entering ----

// Creates the unit that the server describes, on a cell. Empty if it can't be made.
Ref<BattleCharacter> Fight::Enter(const NetworkVeltrane::CharacterInfo& entry, int cell) {
  const auto card = entry.CharacterCard()->BattleCard();
  const auto made = CreateCharacter(entry.CharacterID(), card->CardID(), card->CardGrade(), card->CardLevel());
  if (!made) return nullptr;
  const FightSeat seat = this->seat();
  const bool monster = entry.Monster(), mine = entry.UAID() == seat.uaid;
  SetWorldPosition(made->object(), GridManager::Instance().GetBattleZoneCellPosition(cell));
  made->Enemy = monster || (!IsCoop() && !mine);
  made->TeamType = !made->Enemy                       ? seat.team
                   : seat.team == BattleTeamType::Red ? BattleTeamType::Blue
                                                      : BattleTeamType::Red;
  made->BattleAllianceType = made->Enemy ? AllianceType::Enemy : mine ? AllianceType::Mine : AllianceType::Alience;
  if (made->Enemy || !mine) made->object().rotation = FacesSouth;
  if (!IsMaze()) return made->SetActivePVEAIProcess(false, 0, 0, 0, 0), made;

  const auto row = TBL::CARDDATA_TABLE::FindById(card->CardID());
  made->BossMonster = monster && row && row->CardClassType == TBL::BossClass;
  made->CurrentGridIndex = entry.PositionIndex();
  ApplyUserMasterySkillToCharacterStat(made, monster, made->BossMonster);
  made->SetActivePVEAIProcess(true, card->CardID(), card->CardGrade(), card->CardLevel(), 1);
  return made;
}

// Gives a unit its support cards, and those buffs in the server's list that these cards did not give.
void Fight::Equip(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry) {
  List<int> given;
  if (!entry.Monster()) {
    unit.InitializeBattleData();
    for (const auto* card : entry.CharacterCard()->SupportCards())
      unit.SupportCards.emplace_back(card->CardID(), card->CardGrade(), card->CardLevel(), E_CARDTYPE::Support);
    if (!unit.SupportCards.empty()) given = unit.SetApplySupportCard();
  }
  if (IsMaze()) return;
  const bool shows_icons = seat().BattleZoneType == BattleZoneType::AIEventMode;
  for (const int id : entry.BuffList()) {
    const auto buff = std::ranges::count(given, id) ? nullptr : TBL::BUFFDATA_TABLE::FindById(id);
    if (!buff) continue;
    unit.TakeBuff(id, buff->ApplyValue, true);
    if (shows_icons && !entry.Monster() && !buff->BuffIconPath.empty()) unit.AddBuffIconHUD(buff->BuffIconPath);
  }
}

void Fight::TakeOver(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry, bool new_rule) {
  unit.RefreshCharacterHP(entry.MaxHP(), entry.MaxHP(), 0, new_rule);
  unit.RefreshCharacterSP(entry.SP(), entry.MaxSP());
  unit.UpdateAttackSpeed();
}

Ref<BattleCharacter> Fight::Enter(const NetworkVeltrane::CharacterInfo& entry) {
  const Ref<BattleCharacter> unit = Enter(entry, entry.PositionIndex());
  if (!unit) return nullptr;
  unit->CurrentGridIndex = entry.PositionIndex();
  Equip(*unit, entry);
  TakeOver(*unit, entry, true);
  return unit;
}

// Monsters arrive first, in a message of their own, and stay hidden until the message with the players' units arrives.
void Fight::ShowWaitingUnits(engine::Callback<BattleCharacter&> then) {
  for (const Ref<BattleCharacter>& unit : List<Ref<BattleCharacter>>(m_listCharacterInfo)) {
    unit->SetObjectActive(true);
    unit->InitializeBattleData();
    then(*unit);
  }
}

// ---- death ----

void Fight::CharacterDie(int characterID, int cellIndex, bool /*suicideBombing*/, int soulPoint, int uaid) {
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
