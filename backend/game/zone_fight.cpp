#include "backend/game/zone_fight.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "battle/battle_character.h"
#include "battle/battle_referee.h"
#include "tables/battle_tables.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

ZoneUnit UnitOf(const ZoneSlot& slot, int cell) {
  ZoneUnit unit;
  unit.slot = slot;
  unit.start_cell = cell;
  const auto add = [&](const auto& row) {
    if (!row) return;  // CHARACTERLEVELDATA has no rows for level 1
    unit.max_hp += row->MaxHP;
    unit.max_sp += row->MaxSp;
    unit.sp += row->StartSp;
    unit.buffs.insert(unit.buffs.end(), row->BuffList.begin(), row->BuffList.end());
  };
  const ZoneCard& card = slot.card;
  add(TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(card.id, card.grade)));
  add(TBL::CHARACTERLEVELDATA_TABLE::FindById(TBL::LevelKey(card.id, card.level)));
  unit.cell = cell;
  unit.hp = unit.max_hp;
  return unit;
}

}  // namespace

ZoneUnit UnitOf(const ZonePlayer& owner, int cell, const ZoneSlot& slot) {
  ZoneUnit unit = UnitOf(slot, cell);
  unit.uaid = owner.uaid;
  unit.team = owner.team;
  unit.powers = owner.powers;
  unit.masteries = owner.masteries;
  unit.buffs.insert(unit.buffs.end(), owner.powers.begin(), owner.powers.end());
  return unit;
}

ZoneUnit MonsterOf(int cell, const ZoneCard& card) {
  ZoneUnit unit = UnitOf({card, {}}, cell);
  unit.team = BattleTeamType::Blue;
  return unit;
}

List<int> ColumnsFromMiddle(int columns) {
  List<int> order;
  for (int i = 0; i < columns; ++i) {
    const int distance = (i + 1) / 2;
    order.push_back(columns / 2 + (i % 2 ? -distance : distance));
  }
  return order;
}

List<ZoneUnit> PlaceMonsters(int round_id, int columns, List<int> (*rows_for)(const ZoneCard& monster)) {
  const auto round = TBL::BATTLEROUNDDATA_TABLE::FindById(round_id);
  List<ZoneUnit> placed;
  const auto find_free_cell = [&](const ZoneCard& card) {  // -1 if there is none
    for (const int row : rows_for(card))
      for (const int column : ColumnsFromMiddle(columns)) {
        const int cell = row * columns + column;
        if (!std::ranges::count(placed, cell, &ZoneUnit::cell)) return cell;
      }
    return -1;
  };
  for (size_t i = 0; i < round->Monster_ID.size(); ++i) {
    const ZoneCard card{round->Monster_ID[i], round->Grade[i], round->Level[i]};
    const int cell = find_free_cell(card);
    if (cell >= 0) placed.push_back(MonsterOf(cell, card));
  }
  return placed;
}

static Record<NetworkVeltrane::CharacterInfo> ToRecord(const ZoneUnit& unit, int uaid) {
  return Record<NetworkVeltrane::CharacterInfo>({.UAID = uaid,
      .CharacterID = unit.id,
      .PositionIndex = unit.start_cell,
      .MaxHP = unit.max_hp,
      .MaxSP = unit.max_sp,
      .SP = unit.sp,
      .Monster = unit.uaid == 0,
      .CharacterCard = ToRecord(unit.slot),
      .BuffList = unit.buffs});
}
Record<NetworkVeltrane::CharacterInfo> ToRecord(const ZoneUnit& unit) { return ToRecord(unit, unit.uaid); }

// Gives `fighter` the buffs in `unit.powers`, and copies its resulting health, shield and skill points to `unit`.
static void ApplyPowers(ZoneUnit& unit, BattleCharacter& fighter) {
  for (const int power : unit.powers)
    fighter.TakeBuff(power, TBL::BUFFDATA_TABLE::FindById(power)->ApplyValue, /*take=*/true);
  const auto stat = [&](CharacterStat which) { return static_cast<int>(fighter.GetCharacterStatValue(which)); };
  unit.hp = unit.max_hp = stat(CharacterStat::MaxHP);
  unit.SetShield(fighter.ShieldHP);
  unit.max_sp = stat(CharacterStat::MaxSP);
  unit.sp = std::min(stat(CharacterStat::StartSP), unit.max_sp);
  // TakeBuff has changed only the fighter's stats, so its present health and skill points are set here.
  fighter.RefreshCharacterHP(unit.hp, unit.max_hp, unit.shield, /*update_tick_marks=*/false);
  fighter.RefreshCharacterSP(unit.sp, unit.max_sp);
}

BattleReferee& PrepareReferee(List<ZoneUnit>& units, int board_layout, bool is_blue_first) {
  std::vector<Record<NetworkVeltrane::CharacterInfo>> records;
  std::map<int, BattleReferee::Owner> owners;
  // The team whose units come first in `records` also acts first in the fight.
  for (const bool is_blue : {is_blue_first, !is_blue_first})
    for (const ZoneUnit& unit : units)
      if (is_blue == (unit.team == BattleTeamType::Blue)) {
        // BattleReferee expects BlueSide or RedSide in place of the owner's account id.
        records.push_back(ToRecord(unit, is_blue ? BattleReferee::BlueSide : BattleReferee::RedSide));
        if (!unit.uaid) continue;
        BattleReferee::Owner& owner = owners[unit.uaid];
        owner.units.push_back(unit.id);
        owner.masteries = unit.masteries;
      }
  const auto message = Build<S2C_Battle_Zone_Create_Character>(records).Read<S2C_Battle_Zone_Create_Character>();
  BattleReferee& referee =
      BattleReferee::Prepare(*message, board_layout, GameConstant("BattleRound_LimitSec")->IntValue, owners);
  // Clients have already received the monsters (uaid 0), so these must not change any more.
  for (ZoneUnit& unit : units)
    if (unit.uaid) ApplyPowers(unit, *referee.GetCharacter(unit.id));
  return referee;
}

ZoneFight::ZoneFight(List<ZoneUnit> all_units, const List<ZonePlayer>& players, int board_layout, bool is_blue_first)
    : units(std::move(all_units)) {
  BattleReferee& referee = PrepareReferee(units, board_layout, is_blue_first);
  for (const ZonePlayer& owner : players)
    for (const ZoneTrap& trap : owner.traps)
      referee.AddBattleTrap(
          trap.id, trap.card.id, trap.card.grade, trap.card.level, trap.cell, owner.team, owner.location);
  referee.m_bPrevProcessBattleTrap = !referee.m_BattleTrapInfoList.empty();  // if there are traps, they act first
  result_ = referee.Decide();
  events_ = referee.events;
  seconds_ = referee.fBattlePlayTime;
}

std::optional<float> ZoneFight::next_time() const {
  if (next_event_ == events_.size()) return std::nullopt;
  // The first field of every event is its time. So this time can be read as if every event were a Character_Wait.
  return flatbuffers::GetRoot<S2C_Battle_Zone_Character_Wait>(events_[next_event_].Body().data())->PlayTime();
}

Packet ZoneFight::TakeNextEvent(const ZoneUnit*& fallen) {
  const Packet& event = events_[next_event_++];
  Apply(event);
  const auto death = event.Read<S2C_Battle_Zone_Character_Die>();
  fallen = death ? Find(death->CharID()) : nullptr;
  return event;
}

int ZoneFight::CountLiving(BattleTeamType team) const {
  return static_cast<int>(
      std::ranges::count_if(units, [team](const ZoneUnit& unit) { return unit.alive && unit.team == team; }));
}

ZoneUnit* ZoneFight::Find(int id) {
  const auto found = std::ranges::find(units, id, &ZoneUnit::id);
  return found == units.end() ? nullptr : &*found;
}

// Whether the fight merges the added buff into one of the unit's `buffs`, as BattleCharacter::AddApplyBuff does. A
// merged buff must not be added to ZoneUnit::buffs, because no event reports its end.
static bool IsMerged(int added_buff, const List<int>& buffs) {
  const auto added = TBL::BUFFDATA_TABLE::FindById(added_buff);
  return added->ReiterationType != E_REITERATIONTYPE::None && std::ranges::any_of(buffs, [&](int id) {
    const auto buff = TBL::BUFFDATA_TABLE::FindById(id);
    return buff->BuffType == added->BuffType && buff->ReiterationType == added->ReiterationType;
  });
}

void ZoneFight::Apply(const Packet& event) {
  // If the event is a `Message`, calls `change` for the unit that the message is about. `get_id` is the member function
  // of `Message` that returns this unit's id.
  const auto apply_if = [&]<class Message>(int (Message::*get_id)() const, auto change) {
    const auto message = event.Read<Message>();
    ZoneUnit* const unit = message ? Find((*message.*get_id)()) : nullptr;
    if (unit) change(*unit, *message);
  };
  // Like apply_if, for messages that move the unit to another cell. `get_cell` returns this cell, or a negative number
  // if the unit stays where it is.
  const auto move_if = [&]<class Message>(int (Message::*get_id)() const, int (Message::*get_cell)() const) {
    apply_if(get_id, [get_cell](ZoneUnit& unit, const Message& message) {
      const int cell = (message.*get_cell)();
      if (cell >= 0) unit.cell = cell;
    });
  };
  const auto take_damage = [](ZoneUnit& unit, const auto& hit) {
    const int absorbed = std::min(unit.shield, hit.Damage());
    unit.SetShield(unit.shield - absorbed);
    unit.hp = std::max(0, unit.hp - hit.Damage() + absorbed);
    if (hit.AttackCharID()) unit.last_attacker = hit.AttackCharID();
    if (hit.SP() >= 0) unit.sp = hit.SP();
  };
  move_if(&S2C_Battle_Zone_Character_Wait::CharID, &S2C_Battle_Zone_Character_Wait::PosIndex);
  move_if(&S2C_Battle_Zone_Character_Move::CharID, &S2C_Battle_Zone_Character_Move::MoveIndex);
  move_if(&S2C_Battle_Zone_Character_Attack::CharID, &S2C_Battle_Zone_Character_Attack::PositionIndex);
  move_if(&S2C_Battle_Zone_Character_SkillPlay::CharID, &S2C_Battle_Zone_Character_SkillPlay::PositionIndex);
  move_if(&S2C_Battle_Zone_Character_Jump::CharID, &S2C_Battle_Zone_Character_Jump::JumpIndex);
  move_if(&S2C_Battle_Zone_Character_Drag::CharID, &S2C_Battle_Zone_Character_Drag::DragIndex);
  move_if(&S2C_Battle_Zone_Character_PushEnd::CharID, &S2C_Battle_Zone_Character_PushEnd::TargetIndex);
  move_if(&S2C_Battle_Zone_Character_Dash::CharacterID, &S2C_Battle_Zone_Character_Dash::DashAfterPositionIndex);
  apply_if(&S2C_Battle_Zone_Character_Damage::CharID, take_damage);
  apply_if(&S2C_Battle_Zone_Character_SkillDamage::CharID, take_damage);
  apply_if(&S2C_Battle_Zone_Character_TakeHP::CharID,
      [](auto& unit, const auto& message) { unit.hp = std::min(unit.max_hp, unit.hp + message.HP()); });
  apply_if(&S2C_Battle_Zone_Character_SetSP::CharID, [](auto& unit, const auto& message) { unit.sp = message.SP(); });
  apply_if(&S2C_Battle_Zone_Character_Shield::CharID,
      [](auto& unit, const auto& message) { unit.SetShield(message.ShieldHP()); });
  apply_if(&S2C_Battle_Zone_Character_Coma::CharID, [](auto& unit, const auto&) { unit.hp = 0; });
  apply_if(&S2C_Battle_Zone_Character_TakeBuff::CharID, [](auto& unit, const auto& message) {
    if (message.Take()) {
      if (!IsMerged(message.BuffID(), unit.buffs)) unit.buffs.push_back(message.BuffID());
    } else if (const auto buff = std::ranges::find(unit.buffs, message.BuffID()); buff != unit.buffs.end()) {
      unit.buffs.erase(buff);
    }
  });
  apply_if(&S2C_Battle_Zone_Character_Die::CharID, [](auto& unit, const auto&) { unit.alive = false; });
}

}  // namespace backend
