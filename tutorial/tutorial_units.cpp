#include "tutorial/tutorial_units.h"

#include "battle/grid_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/slot.h"

Ref<BattleCharacter> Place(const TutorialUnit& unit) {
  const CardInfo& card = unit.card;
  const Ref<BattleCharacter> made =
      Battle().CreateCharacter(unit.CharacterID, card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel);
  if (!made) return nullptr;
  SetWorldPosition(made->object(), GridManager::Instance().GetBattleZoneCellPosition(unit.cell));
  made->Enemy = unit.enemy;
  made->TeamType = unit.enemy ? BattleTeamType::Blue : BattleTeamType::Red;
  made->BattleAllianceType = unit.enemy ? AllianceType::Enemy : AllianceType::Mine;
  made->CurrentGridIndex = unit.cell;
  made->SetObjectActive(true);
  if (unit.enemy) made->object().rotation = Vector3{0, 180, 0};
  made->SetActivePVEAIProcess(true, card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel, unit.attack);
  made->InitializeBattleData();

  made->SupportCards.clear();
  if (unit.slot)
    for (const auto& [_, support] : unit.slot->SupportCard) made->SupportCards.push_back(support);
  const auto whole = [&](CharacterStat stat) { return static_cast<int>(made->GetCharacterStatValue(stat)); };
  made->MaxHP = made->HP = static_cast<int>(made->GetCharacterStatValue(CharacterStat::MaxHP) * unit.health);
  made->RefreshCharacterHP(made->HP, made->MaxHP, 0, false);
  made->MaxSP = whole(CharacterStat::MaxSP);
  made->SP = whole(CharacterStat::StartSP);
  made->RefreshCharacterSP(made->SP, made->MaxSP);
  made->UpdateAttackSpeed();
  if (!unit.enemy) made->SetApplySupportCard();
  if (const auto figure = made.As<BattleFigure>()) figure->ShowSummonEffect();
  return made;
}
