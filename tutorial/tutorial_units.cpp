#include "tutorial/tutorial_units.h"

#include "battle/grid_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/slot.h"

Ref<BattleCharacter> PlaceUnit(const TutorialUnit& unit) {
  const CardInfo& card = unit.card;
  const Ref<BattleCharacter> character =
      Battle().CreateCharacter(unit.unit_id, card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel);
  if (!character) return nullptr;
  SetWorldPosition(character->object(), GridManager::Instance().GetBattleZoneCellPosition(unit.cell));
  character->Enemy = unit.is_enemy;
  character->TeamType = unit.is_enemy ? BattleTeamType::Blue : BattleTeamType::Red;
  character->BattleAllianceType = unit.is_enemy ? AllianceType::Enemy : AllianceType::Mine;
  character->CurrentGridIndex = unit.cell;
  character->SetObjectActive(true);
  if (unit.is_enemy) character->object().rotation = Vector3{0, 180, 0};
  character->SetActivePVEAIProcess(
      /*is_active=*/true, card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel, unit.attack_factor);
  character->InitializeBattleData();

  character->SupportCards.clear();
  if (unit.support_slot)
    for (const auto& [_, support] : unit.support_slot->SupportCard) character->SupportCards.push_back(support);
  const auto stat_value = [&](CharacterStat stat) { return static_cast<int>(character->GetCharacterStatValue(stat)); };
  character->MaxHP = character->HP =
      static_cast<int>(character->GetCharacterStatValue(CharacterStat::MaxHP) * unit.health_factor);
  character->RefreshCharacterHP(character->HP, character->MaxHP, /*shield_hp=*/0, /*update_tick_marks=*/false);
  character->MaxSP = stat_value(CharacterStat::MaxSP);
  character->SP = stat_value(CharacterStat::StartSP);
  character->RefreshCharacterSP(character->SP, character->MaxSP);
  character->UpdateAttackSpeed();
  if (!unit.is_enemy) character->SetApplySupportCard();
  if (const auto figure = character.As<BattleFigure>()) figure->ShowSummonEffect();
  return character;
}
