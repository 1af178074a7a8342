// The server counts soul points and soul charges, and sends each change. In the tutorial, which has no server, the
// client counts them.
// - Soul points: players spend them on cards and soul charges. In co-op, players can give them to their partner.
// - Soul charges: in some rounds, the winner's charges increase the damage to the loser. Co-op has no soul charges.
#include <algorithm>

#include "app/veltrane_app.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/step_gauge.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "protocol/battle_round_generated.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"

void BattleManager::ShowSoulPoint(const BattleUserInfo& user, bool is_gift) {
  if (!battleUI) return;
  if (user.IsMyBattleUserInfo())
    battleUI->RefreshMySoulPoint(user.SoulPoint, is_gift);
  else
    battleUI->RefreshEnemySoulPoint(user.SoulPoint, is_gift);
}

void BattleManager::ShowSoulCharges(const BattleUserInfo& user) {
  const bool is_mine = user.IsMyBattleUserInfo();
  if (const auto stone = is_mine ? MySoulStoneObject : EnemySoulStoneObject)
    stone->UpdateSoulStoneCharge(user.ChargedSoulPoint);
  if (battleUI && is_mine) battleUI->RefreshMySoulChargeInfo(user.ChargedSoulPoint);
  if (battleUI && !is_mine) battleUI->RefreshEnemySoulChargeInfo(user.ChargedSoulPoint);
}

void BattleManager::AddBattleUserSoulPoint(int uaid, int add_soul_point_value, bool is_gift) {
  constexpr int TutorialGain = 18;  // in the tutorial, each gain is this many points, whatever add_soul_point_value is
  const auto user = GetBattleUserInfo(uaid);
  if (!user) return;
  const int change = IsTutorial() && add_soul_point_value > 0 ? TutorialGain : add_soul_point_value;
  user->SoulPoint = std::clamp(ClampedSum(user->SoulPoint, change), 0, MaxSoulPoint());
  ShowSoulPoint(*user, is_gift);
}

void BattleManager::RecvBattleZoneUpdateSoulPoint(const NetworkVeltrane::S2C_Battle_Zone_Update_SoulPoint& data) {
  // Despite its name, ChangeValue is the number of soul points before the change.
  if (const auto user = GetBattleUserInfo(data.UAID()))
    UpdateSoulPoint(user, data.ChangeValue(), data.FinalSoulPoint(), data.ChargedSoulPoint(), data.UAIDFrom());
}

void BattleManager::UpdateSoulPoint(const Shared<BattleUserInfo>& user_info, int previous_soul_point,
    int final_soul_point, int final_charge_point, int from_uaid) {
  const bool is_mine = user_info->IsMyBattleUserInfo();
  const int old_charge = std::exchange(user_info->ChargedSoulPoint, final_charge_point);
  if (old_charge != final_charge_point) {
    if (is_mine && old_charge < final_charge_point) ++SoulChargeCount;
    ShowSoulCharges(*user_info);
  }
  const int change = ClampedDifference(final_soul_point, previous_soul_point);
  if (change == 0) return;
  user_info->ServerSoulPoint = final_soul_point;
  if (user_info->SoulPoint == -1) user_info->SoulPoint = previous_soul_point;  // -1: not known until now
  if (from_uaid != 0 && IsCoop()) {  // a gift from the partner: the animation below adds the points when it ends
    const auto from = is_mine ? EnemySoulStoneObject : MySoulStoneObject,
               to = is_mine ? MySoulStoneObject : EnemySoulStoneObject;
    if (from && to) from->PlayPlatformCharacterSoulGive(from_uaid, change, to, "Common_SoulEat_Force_01");
    return;
  }
  user_info->SoulPoint = ClampedSum(user_info->SoulPoint, change);
  ShowSoulPoint(*user_info, false);
}

// ---- whether the player can buy a soul charge or give soul points ----

bool BattleManager::IsEnableSoulCharge(bool show_error_message) const {
  const auto user = GetMyBattleUserInfo();
  if (!user) return false;
  const int max_charges = VeltraneApp::Instance().GetGameConstantDataIntValue("SoulCharging_Max");
  const char* refusal = nullptr;
  if (m_eCurrentBattleState != BattleGameState::Wait)
    refusal = "PVP_Alert_SCTiming";
  else if (user->ChargedSoulPoint >= max_charges)
    refusal = "PVP_Alert_MaxSC";
  else if (user->SoulPoint < SPGaugePoint)
    refusal = "Ingame_Error0001";
  else if (IsMaze() && battleUI && battleUI->BossHPGauge && battleUI->BossHPGauge->IsBreakeState)
    refusal = "PVP_Alert_ImmuneBoss";
  else if (IsMaze() && IsLastRound())
    refusal = "PVP_Alert_BossRound";
  else if (MySoulStoneObject && MySoulStoneObject->PlayChargeAnimation)
    refusal = "PVP_Alert_CoolTime";
  if (refusal && show_error_message) Popups().ShowRefusal(engine::Format(TBL::Text(refusal), max_charges));
  return !refusal;
}

bool BattleManager::IsEnableSoulGive(bool show_error_message) const {
  const auto user = GetMyBattleUserInfo(), partner = GetAnotherBattleUserInfo();
  if (!user) return false;
  const char* refusal = user->SoulPoint < SPGaugePoint                    ? "Ingame_Error0001"
                        : partner && partner->SoulPoint >= MaxSoulPoint() ? "Ingame_Error0007"
                                                                          : nullptr;
  if (refusal && show_error_message) Popups().ShowRefusal(TBL::Text(refusal));
  return !refusal;
}

// ---- display ----

void BattleManager::ShowRecvSoulPointEffect() {
  if (battleUI) battleUI->ShowRecvSoulPointEffect();
}

// Called after each round. `reset_soul_point` is true if the player has no life left. The screen then shows 0 soul
// points for the player and the co-op partner.
void BattleManager::RefreshBattleUserSoulPointUI(bool reset_soul_point) {
  if (!reset_soul_point || !battleUI) return;
  battleUI->RefreshMySoulPointFixedValue(0);
  if (IsCoop()) battleUI->RefreshEnemySoulPointFixedValue(0);
}
