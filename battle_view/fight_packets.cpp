// The events of a fight that the server decides. They wait for the battle's next fixed step, which applies them all.
#include "battle/battle_character.h"
#include "battle/battle_manager.h"
#include "net/packet_handler.h"
#include "protocol/battle_character_generated.h"

namespace NetworkVeltrane {
namespace {

Ref<BattleCharacter> Unit(int id) { return BattleManager::Instance().GetCharacter(id); }

void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Wait& event) { unit.SetWait(event.PosIndex()); }
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_SetSP& event) { unit.SetSP(event.SP()); }
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Move& event) {
  unit.SetPosition(event.StartIndex());
  unit.SetMove(event.MoveIndex());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Attack& event) {
  unit.SetPosition(event.PositionIndex());
  unit.SetAttack(Unit(event.TargetID()), event.PlayTime());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Damage& event) {
  unit.SetTakeDamage(
      event.Damage(), Unit(event.AttackCharID()), event.Critical(), event.DamageType(), event.SP(), false);
}

// False when the unit is not there: that ends the replay of this step.
template <class Event>
bool Replay(const Event& event) {
  const Ref<BattleCharacter> unit = Unit(event.CharID());
  return unit && (Apply(*unit, event), true);
}
bool Replay(const S2C_Battle_Zone_Character_Die& event) {
  BattleManager::Instance().CharacterDie(event.CharID(), event.PositionIndex(), event.SuicideBombing(), event.SoulPoint(), event.UAID());
  return true;
}

// Each kind of command with its message.
template <class Event>
constexpr BattleCommand Kind = BattleCommand::NONE;
template <>
constexpr BattleCommand Kind<S2C_Battle_Zone_Character_Wait> = BattleCommand::WAIT;
template <>
constexpr BattleCommand Kind<S2C_Battle_Zone_Character_Move> = BattleCommand::MOVE;
template <>
constexpr BattleCommand Kind<S2C_Battle_Zone_Character_Attack> = BattleCommand::ATTACK;
template <>
constexpr BattleCommand Kind<S2C_Battle_Zone_Character_Die> = BattleCommand::DIE;
template <>
constexpr BattleCommand Kind<S2C_Battle_Zone_Character_Damage> = BattleCommand::TAKEDAMAGE;
template <>
constexpr BattleCommand Kind<S2C_Battle_Zone_Character_SetSP> = BattleCommand::SETSP;

template <class Event>
void OnEvent(Shared<const Event> event) {
  if (const auto battle = BattleManager::Current())
    battle->AddBattleCommandPacket(Kind<Event>, event->PlayTime(), std::move(event));
}

template <class Event>
bool ReplayAs(const void* event) {
  return Replay(*static_cast<const Event*>(event));
}

}  // namespace

void PacketHandler::AddFightHandlers() {
  AddRequiredAction(OnEvent<S2C_Battle_Zone_Character_Die>);
  AddAction(OnEvent<S2C_Battle_Zone_Character_Wait>, OnEvent<S2C_Battle_Zone_Character_Move>,
      OnEvent<S2C_Battle_Zone_Character_Attack>, OnEvent<S2C_Battle_Zone_Character_Damage>,
      OnEvent<S2C_Battle_Zone_Character_SetSP>);
}

}  // namespace NetworkVeltrane

bool BattleCommandInfo::Replay() const {
  using namespace NetworkVeltrane;
  const void* event = m_BattleCommandPacketInfo.get();
  switch (m_eBattleCommand) {
    case BattleCommand::WAIT: return ReplayAs<S2C_Battle_Zone_Character_Wait>(event);
    case BattleCommand::MOVE: return ReplayAs<S2C_Battle_Zone_Character_Move>(event);
    case BattleCommand::ATTACK: return ReplayAs<S2C_Battle_Zone_Character_Attack>(event);
    case BattleCommand::DIE: return ReplayAs<S2C_Battle_Zone_Character_Die>(event);
    case BattleCommand::TAKEDAMAGE: return ReplayAs<S2C_Battle_Zone_Character_Damage>(event);
    case BattleCommand::SETSP: return ReplayAs<S2C_Battle_Zone_Character_SetSP>(event);
    default: return true;
  }
}
