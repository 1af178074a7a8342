// How units enter a fight, and how they die.
#include <algorithm>

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "protocol/battle_character_generated.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"

static constexpr Vector3 FacingSouth{0, 180, 0};

// ---- creating a unit ----

static void AddStatsAndBuffs(BattleCharacter& unit, const auto& row) {
  const std::pair<CharacterStat, float> stats[] = {{CharacterStat::MaxHP, row.MaxHP}, {CharacterStat::MaxSP, row.MaxSp},
      {CharacterStat::StartSP, row.StartSp}, {CharacterStat::MoveSpeed, row.MoveSpeed},
      {CharacterStat::AttackDamage, row.AttackDamage}, {CharacterStat::Amor, row.Armor},
      {CharacterStat::SkillAmor, row.SkillArmor}, {CharacterStat::CriticalStrikeChance, row.CriticalStrikeChance},
      {CharacterStat::CriticalDamage, row.CriticalDamage}};
  for (const auto& [stat, value] : stats) unit.AddOriginStat(stat, value);
  // A stat is the sum of an origin value and an extended value. For AttackSpeed, the origin value is always 1 (the
  // normal speed), so the table's value is added to the extended value.
  unit.AddExtendStat(CharacterStat::AttackSpeed, row.AttackSpeed);
  unit.AttackRange += static_cast<float>(row.Range);
  if (!Fight::Instance().IsFightCalculatedHere()) return;
  for (const int id : row.BuffList)
    if (const auto buff = TBL::BUFFDATA_TABLE::FindById(id)) unit.TakeBuff(id, buff->ApplyValue, true);
}

Ref<BattleCharacter> Fight::CreateCharacter(int character_id, int card_id, int card_grade, int card_level) {
  const auto common = TBL::CHARACTERCOMMONDATA_TABLE::FindById(card_id);
  const auto card = TBL::CARDDATA_TABLE::FindById(card_id);
  const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card_id, card_grade));
  if (!common || !grade || common->PrefabPath.empty() || GetCharacter(character_id)) return nullptr;
  const bool is_monster = common->CharacterType == E_CHARACTERTYPE::MonsterType;
  if (!is_monster && (!card || card->CardType != E_CARDTYPE::Character)) return nullptr;
  const Ref<BattleCharacter> unit = ObjectPoolManager::Instance().GetCharacterObj(card_id);
  if (!unit) return nullptr;

  static_cast<BattleCharacterValues&>(*unit) = {};  // the unit may still have the values of an earlier fight
  unit->AnimationReset();  // forgets the visual effects of all buffs, so AddStatsAndBuffs must come later
  unit->CardID = card_id;
  unit->CardGrade = unit->StarCount = card_grade;
  unit->CardLevel = card_level;
  unit->CharacterID = character_id;
  unit->Gender = is_monster ? 0 : card->Gender;
  unit->LastCharacter = false;
  unit->AttackRange = 0;
  unit->InitializeInfo();
  unit->AddOriginStat(CharacterStat::IncreaseSP, 10);
  unit->AddOriginStat(CharacterStat::AttackSpeed, 1);
  AddStatsAndBuffs(*unit, *grade);
  if (const auto level =
          card_level < 2 ? nullptr : TBL::CHARACTERLEVELDATA_TABLE::FindById(TBL::LevelKey(card_id, card_level)))
    AddStatsAndBuffs(*unit, *level);
  m_listCharacterInfo.push_back(unit);
  unit->SetObjectActive(!is_monster);  // monsters appear when the fight begins
  unit->SetShadow(shadow);
  unit->object().rotation = Vector3();
  return unit;
}

// Masteries strengthen the units of their owner. The player's masteries also weaken the armour of monsters.
void Fight::ApplyUserMasterySkillToCharacterStat(
    Ref<BattleCharacter> apply_character, bool is_monster, bool is_boss_monster) {
  using enum E_MASTERYTYPE;
  if (!apply_character) return;
  const auto user = is_monster ? GetMyBattleUserInfo() : GetMasteryOwner(*apply_character);
  if (!user) return;
  BattleCharacter& unit = *apply_character;
  for (const int id : user->MasterySkills) {
    const auto detail = TBL::MASTERYDETAILDATA_TABLE::FindById(id);
    const auto mastery = detail ? TBL::MASTERYDATA_TABLE::FindById(detail->MasteryNo) : nullptr;
    if (!mastery) continue;
    const E_MASTERYTYPE type = mastery->MasteryType;
    const TBL::MasteryEffect effect = TBL::MasteryEffectOf(type, detail->ApplyValue);
    const auto change_stat = [&](CharacterStat stat) {
      unit.AddOriginStat(stat, effect.AmountFor(unit.GetCharacterStatValue(stat)));
    };
    if (is_monster) {
      if (type == (is_boss_monster ? BossMonsterDefense_Decrease : MonsterDefense_Decrease))
        change_stat(CharacterStat::Amor);
      continue;
    }
    switch (type) {
      case CharacterCard_HP_UP: change_stat(CharacterStat::MaxHP); break;
      case CharacterCard_Attack_UP: change_stat(CharacterStat::AttackDamage); break;
      case CharacterCard_CriticalChance_UP: change_stat(CharacterStat::CriticalStrikeChance); break;
      case CharacterCard_CriticalDamage_UP: change_stat(CharacterStat::CriticalDamage); break;
      case CharacterCard_Amor_UP: change_stat(CharacterStat::Amor); break;
      case CharacterCard_SkillAmor_UP: change_stat(CharacterStat::SkillAmor); break;
      case CharacterCard_AttackSpeed_UP:
        unit.AddExtendStat(CharacterStat::AttackSpeed,
            effect.AmountFor(unit.m_arrExtendStat[static_cast<size_t>(CharacterStat::AttackSpeed)]));
        unit.UpdateAttackSpeed();
        break;
      default: break;
    }
  }
}

// ---- entering ----

Ref<BattleCharacter> Fight::CreateAndPlaceUnit(const NetworkVeltrane::CharacterInfo& entry, int cell) {
  const auto card = entry.CharacterCard()->BattleCard();
  const auto unit = CreateCharacter(entry.CharacterID(), card->CardID(), card->CardGrade(), card->CardLevel());
  if (!unit) return nullptr;
  const FightContext context = this->context();
  const bool is_monster = entry.Monster(), is_mine = entry.UAID() == context.uaid;
  SetWorldPosition(unit->object(), GridManager::Instance().GetBattleZoneCellPosition(cell));
  unit->Enemy = is_monster || (!IsCoop() && !is_mine);
  const BattleTeamType other_team = context.team == BattleTeamType::Red ? BattleTeamType::Blue : BattleTeamType::Red;
  unit->TeamType = unit->Enemy ? other_team : context.team;
  const AllianceType player_alliance = is_mine ? AllianceType::Mine : AllianceType::Alience;
  unit->BattleAllianceType = unit->Enemy ? AllianceType::Enemy : player_alliance;
  // In co-op, the partner's units stand at the far end of the field, so they also face south.
  if (unit->Enemy || !is_mine) unit->object().rotation = FacingSouth;
  if (!UsesPveRules()) {
    unit->SetActivePVEAIProcess(/*is_active=*/false, 0, 0, 0, 0);
    return unit;
  }

  const auto row = TBL::CARDDATA_TABLE::FindById(card->CardID());
  unit->BossMonster = is_monster && row && row->CardClassType == TBL::BossClass;
  unit->CurrentGridIndex = entry.PositionIndex();
  ApplyUserMasterySkillToCharacterStat(unit, is_monster, unit->BossMonster);
  unit->SetActivePVEAIProcess(
      /*is_active=*/true, card->CardID(), card->CardGrade(), card->CardLevel(), /*attack_damage_factor=*/1);
  return unit;
}

// Gives a unit its support cards, and the buffs with which it begins the fight.
void Fight::GiveCardsAndBuffs(BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry) {
  List<int> buffs_of_cards;
  if (!entry.Monster()) {
    unit.InitializeBattleData();
    for (const auto* card : entry.CharacterCard()->SupportCards())
      unit.SupportCards.emplace_back(card->CardID(), card->CardGrade(), card->CardLevel(), E_CARDTYPE::Support);
    if (!unit.SupportCards.empty()) buffs_of_cards = unit.SetApplySupportCard();
  }
  if (UsesPveRules()) return;  // with these rules, CreateCharacter has already added the buffs from the unit's tables
  const bool shows_icons = context().BattleZoneType == BattleZoneType::AIEventMode;
  for (const int id : entry.BuffList()) {
    const auto buff = std::ranges::count(buffs_of_cards, id) ? nullptr : TBL::BUFFDATA_TABLE::FindById(id);
    if (!buff) continue;
    unit.TakeBuff(id, buff->ApplyValue, true);
    if (shows_icons && !entry.Monster() && !buff->BuffIconPath.empty()) unit.AddBuffIconHUD(buff->BuffIconPath);
  }
}

void Fight::FillHealthAndSetSkillPoints(
    BattleCharacter& unit, const NetworkVeltrane::CharacterInfo& entry, bool update_tick_marks) {
  unit.RefreshCharacterHP(entry.MaxHP(), entry.MaxHP(), 0, update_tick_marks);
  unit.RefreshCharacterSP(entry.SP(), entry.MaxSP());
  unit.UpdateAttackSpeed();
}

Ref<BattleCharacter> Fight::AddUnit(const NetworkVeltrane::CharacterInfo& entry) {
  const Ref<BattleCharacter> unit = CreateAndPlaceUnit(entry, entry.PositionIndex());
  if (!unit) return nullptr;
  unit->CurrentGridIndex = entry.PositionIndex();
  GiveCardsAndBuffs(*unit, entry);
  FillHealthAndSetSkillPoints(*unit, entry, true);
  return unit;
}

void Fight::ShowAllUnits(engine::Callback<BattleCharacter&> on_shown) {
  for (const Ref<BattleCharacter>& unit : List<Ref<BattleCharacter>>(m_listCharacterInfo)) {
    unit->SetObjectActive(true);
    unit->InitializeBattleData();
    on_shown(*unit);
  }
}

// ---- death ----

void Fight::CharacterDie(int character_id, int cell_index, bool /*is_suicide_bombing*/, int soul_point, int uaid) {
  const Ref<BattleCharacter> unit = GetCharacter(character_id);
  if (!unit) return;
  constexpr int TutorialSoulPoint = 12;
  unit->SetPosition(cell_index);
  unit->SetDie(false, IsTutorial() ? TutorialSoulPoint : soul_point, uaid);
  for (const auto& user : m_BattleUserInfo) user->SetBattleRoundRecordFallen(character_id);
  const auto [allies, enemies] = GetLiveCharacterCount();
  if (unit->Enemy) unit->LastCharacter = enemies == 0;
  if (UsesPveRules() || IsCoop()) unit->LastAllianceCharacter = allies == 0;
}
