// Handles the server's messages about a fight that is calculated on the server. The events of the fight are first
// queued, and applied in the battle's next fixed step.
#include "battle/battle_character.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "net/packet_handler.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "tables/character_tables.h"

namespace NetworkVeltrane {
namespace {

Ref<BattleCharacter> FindUnit(int id) { return Battle().GetCharacter(id); }

// Returns by how many seconds this client's fight is behind the server's. If it is behind, units shorten or skip visual
// effects.
template <class Event>
float SecondsBehindServer(const Event& event) {
  return event.PlayTime() - Battle().fBattlePlayTime;
}

void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Wait& event) { unit.SetWait(event.PosIndex()); }
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_SetSP& event) { unit.SetSP(event.SP()); }
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Shield& event) { unit.SetShield(event.ShieldHP()); }
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Move& event) {
  unit.SetPosition(event.StartIndex());
  unit.SetMove(event.MoveIndex());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Attack& event) {
  unit.SetPosition(event.PositionIndex());
  const Ref<BattleCharacter> target = FindUnit(event.TargetID());
  if (event.SpecialAttack()) {
    unit.SetSpecialAttack(target, event.PlayTime());
  } else {
    unit.SetAttack(target, event.PlayTime());
  }
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_SkillPlay& event) {
  unit.SetPosition(event.PositionIndex());
  unit.SetSkillPlay(FindUnit(event.TargetCharID()), event.PlayTime());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_SkillCancel& event) {
  unit.SetPosition(event.PositionIndex());
  unit.SetSkillCancel(event.PositionIndex());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Damage& event) {
  // Damage without an attacker comes from a buff, such as Burn. It also hurts units that are immune to attacks.
  const bool is_buff_damage = event.AttackCharID() == 0;
  unit.SetTakeDamage(std::max(event.Damage(), 0), FindUnit(event.AttackCharID()), event.Critical(), event.DamageType(),
      event.SP(), is_buff_damage);
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_SkillDamage& event) {
  unit.SetTakeSkillDamage(std::max(event.Damage(), 0), FindUnit(event.AttackCharID()), event.SkillID(),
      SecondsBehindServer(event), event.DamageType(), event.CellSkill(), event.SP());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_TakeHP& event) {
  unit.SetTakeHP(event.HealType(), std::max(event.HP(), 0), FindUnit(event.ActionCharID()), event.ActionID(),
      SecondsBehindServer(event));
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_TakeBuff& event) {
  constexpr float MaxValue = 1e6f;  // greater values and NaN are errors, and count as 0
  const float value = event.BuffValue();
  unit.TakeBuff(event.BuffID(), std::abs(value) <= MaxValue ? value : 0, event.Take());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Shot_ProjectTile& event) {
  const float speed = event.Speed(), seconds_behind = SecondsBehindServer(event);
  if (event.SkillID() > 0) {
    unit.ShotSkillProjecttile(speed, seconds_behind);
    return;
  }
  if (event.ProjectTileType() == static_cast<int>(E_PROJECTTILETYPE::Chain)) {
    unit.ShotChainLightingProjectTile(event.StartCharID(), event.TargetCharID(), speed, seconds_behind);
    return;
  }
  if (event.SpecialAttack()) {
    unit.ShotSpecialProjecttile(speed, seconds_behind);
  } else {
    unit.ShotProjecttile(speed, seconds_behind);
  }
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Jump& event) {
  unit.SetJump(event.JumpIndex(), event.JumpDurationTime());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Drag& event) {
  unit.SetDragMove(event.DragIndex(), event.DragDurationTime());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Dash& event) {
  unit.Dash(event.DashPositionIndex(), event.DashDurationTime(), event.DashAfterPositionIndex());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_PushEnd& event) {
  // The push itself must not cause damage or buffs here, because the server sends them as separate events.
  constexpr int NoAttacker = -1, NoDamage = 0;
  unit.PushEnd(event.PositionIndex(), event.TargetIndex(), event.DurationTime(), NoAttacker, NoDamage, {});
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Coma& event) {
  unit.SetComa(event.RevivalTime(), std::max(event.RevivalHP(), 0), event.RevivalBuffID());
}
void Apply(BattleCharacter& unit, const S2C_Battle_Zone_Character_Skill_Action_Cell& event) {
  unit.PlayCellSkillEffect(event.CellIndex(), event.SkillID());
}

// Applies an event to its unit. If the unit doesn't exist, drops the event and returns false. The later events must
// then wait for the next fixed step.
template <class Event>
bool ApplyEvent(const Event& event) {
  const Ref<BattleCharacter> unit = [&event] {
    if constexpr (requires { event.CharID(); })
      return FindUnit(event.CharID());
    else if constexpr (requires { event.CharacterID(); })
      return FindUnit(event.CharacterID());
    else
      return FindUnit(event.AttackCharID());  // for S2C_Battle_Zone_Shot_ProjectTile
  }();
  if (unit) Apply(*unit, event);
  return bool(unit);
}

// The following functions apply events that don't need an existing unit. They always return true, so that the later
// events are applied in the same step.
bool ApplyEvent(const S2C_Battle_Zone_Character_Die& event) {
  Battle().CharacterDie(event.CharID(), event.PositionIndex(), event.SuicideBombing(), event.SoulPoint(), event.UAID());
  return true;
}
bool ApplyEvent(const S2C_Battle_Zone_Battle_Start&) {
  Battle().fBattlePlayTime = 0;
  return true;
}
bool ApplyEvent(const S2C_Battle_Zone_Battle_End& event) {
  Battle().fBattlePlayTime = 0;
  if (event.BattleRound() == Battle().GetCurrnetRound()) {
    Battle().PlayBattelRoundResultEffect(event.BattleResult());
    Battle().RoundBattleEnd = true;
  }
  if (Battle().battleUI) Battle().battleUI->CloseRoundLimitTimeCountDown();
  return true;
}
bool ApplyEvent(const S2C_Battle_Zone_ChangeState_BattleTrap& event) {
  Battle().BattleTrapChangeState(event.TrapID(), event.TrapState());
  return true;
}
// The message lists the cells that a skill affects. The client doesn't show them.
bool ApplyEvent(const S2C_Battle_Zone_Skill_ApplyCell_List&) { return true; }

// Connects each BattleCommand with its type of message. `Messages` must have the same order as the enum BattleCommand.
template <class... Messages>
struct Commands {
  template <class Message>
  static bool ApplyAs(const void* message) {
    return ApplyEvent(*static_cast<const Message*>(message));
  }
  // The index is the BattleCommand.
  static constexpr bool (*apply_functions[])(const void*) = {ApplyAs<Messages>...};

  // Queues a message with its command, whose number is the message's index in `Messages`.
  template <class Message>
  static void Queue(Shared<const Message> event) {
    static constexpr bool is_same[] = {std::same_as<Message, Messages>...};
    static constexpr auto command = static_cast<BattleCommand>(std::ranges::find(is_same, true) - is_same);
    if (const auto battle = BattleManager::Current()) battle->AddBattleCommandPacket(command, event->PlayTime(), event);
  }
  static void AddTo(PacketHandler& handlers) { handlers.AddAction(Queue<Messages>...); }
};
using AllCommands = Commands<S2C_Battle_Zone_Character_Wait, S2C_Battle_Zone_Character_Move,
    S2C_Battle_Zone_Character_Attack, S2C_Battle_Zone_Character_Die, S2C_Battle_Zone_Character_Damage,
    S2C_Battle_Zone_Character_TakeHP, S2C_Battle_Zone_Character_SetSP, S2C_Battle_Zone_Character_TakeBuff,
    S2C_Battle_Zone_Shot_ProjectTile, S2C_Battle_Zone_Character_SkillDamage, S2C_Battle_Zone_Character_SkillCancel,
    S2C_Battle_Zone_Character_SkillPlay, S2C_Battle_Zone_Character_Jump, S2C_Battle_Zone_Battle_Start,
    S2C_Battle_Zone_Battle_End, S2C_Battle_Zone_Skill_ApplyCell_List, S2C_Battle_Zone_Character_Coma,
    S2C_Battle_Zone_Character_Shield, S2C_Battle_Zone_ChangeState_BattleTrap, S2C_Battle_Zone_Character_Dash,
    S2C_Battle_Zone_Character_Skill_Action_Cell, S2C_Battle_Zone_Character_Drag, S2C_Battle_Zone_Character_PushEnd>;
static_assert(std::size(AllCommands::apply_functions) == static_cast<size_t>(BattleCommand::NONE));

// ---- messages that are processed when they arrive ----

void OnRecvBattleZoneCreateCharacter(const S2C_Battle_Zone_Create_Character& units) {
  if (const auto battle = BattleManager::Current()) battle->RecvCreateCharacter(units);
}

// The server sends this message to a player who reconnects during a fight.
void OnRecvBattleZoneEnterCharacter(const S2C_Battle_Zone_Enter_Character& units) {
  const auto battle = BattleManager::Current();
  if (!battle) return;
  // Switches the client to the running fight. This has no effect if S2C_Battle_Zone_Round_Info has already done so.
  battle->AddBattleStateCommandInfo(BattleStateCommandInfo(::BattleGameState::Play, /*is_reentry=*/false));
  battle->RecvEnterCharacter(units);
}

void OnRecvBattleZoneCharacterGenderInfo(const S2C_Battle_Zone_Character_GenderInfo& counts) {
  if (const auto battle = BattleManager::Current()) battle->SetBattleZoneCharacterGenderInfo(counts);
}

void OnRecvBattleCharacterWinPose(const S2C_Battle_Zone_Character_WinPose& event) {
  const auto battle = BattleManager::Current();
  for (const auto* pose : event.WinPoseInfos())
    if (const auto unit = battle ? battle->GetCharacter(pose->CharID()) : nullptr)
      unit->CharacterBattleResultPose(pose->PositionIndex(), pose->SetPoseType());
}

}  // namespace

void PacketHandler::AddFightHandlers() {
  AllCommands::AddTo(*this);
  AddAction(OnRecvBattleZoneEnterCharacter, OnRecvBattleZoneCharacterGenderInfo, OnRecvBattleCharacterWinPose);
  // This call must come after AllCommands::AddTo, because it replaces the handler for deaths that AddTo has added.
  AddFrameEndingAction(OnRecvBattleZoneCreateCharacter, AllCommands::Queue<S2C_Battle_Zone_Character_Die>);
}

}  // namespace NetworkVeltrane

bool BattleCommandInfo::Apply() const {
  const auto apply = NetworkVeltrane::AllCommands::apply_functions[static_cast<size_t>(m_eBattleCommand)];
  return apply(m_BattleCommandPacketInfo.get());
}
