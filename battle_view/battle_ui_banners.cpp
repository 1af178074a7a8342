// Banners of the battle, such as the intro and the announcement of each round.
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/boss_round_effect.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/round_banners.h"
#include "battle_view/versus_effect.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"
#include "ui/ui_tween_complete_check.h"

COMPONENT(BossRoundEffect, Component) { FIELDS(BossImage, BossName) }

static constexpr int FightSound = 100007, BossSound = 100048, VersusSound = 100052, EndSound = 100099;
static constexpr float ReadyDelay = 0.8f, EndDelay = 1;  // seconds

static void ReportLoaded() { Battle().ReportLoaded(); }

void BattleUI::ReportLoadedAfterDelay() { CoroutineEx::StartWaitThenCallback(*this, ReadyDelay, ReportLoaded); }
void BattleUI::ReportDuelLoadedAfterDelay() {
  if (!BattleManager::IsTutorial()) ReportLoadedAfterDelay();
}

// Shows a banner, and creates it first if `banner` is empty. Returns false if it can't be created.
bool BattleUI::ShowBanner(const char* name, Ref<SceneObject>& banner) {
  if (!BattleEtcEffectObject) return false;
  if (banner)
    banner->SetActive(true);
  else
    banner = PrefabConstData::Make(name, *BattleEtcEffectObject);
  return bool(banner);
}

// Must be called in each step while the banner is visible. When the banner's motions have ended, waits for its closing
// delay, hides the banner, and calls `on_closed`.
void BattleUI::CloseBannerIfEnded(Ref<SceneObject> banner, Action<> on_closed) {
  const Action<> close{this, [this, banner, on_closed] {
    if (banner) banner->SetActive(false);
    CompleteChecker = nullptr;
    on_closed();
  }};
  if (!CompleteChecker) CompleteChecker = banner->Get<UITweenCompleteCheck>();
  if (!CompleteChecker) {
    close();
    return;
  }
  if (CompleteChecker->CheckTweenComplete())  // true only once, when the banner's motions have ended
    CoroutineEx::StartWaitThenCallback(*this, CompleteChecker->CloseDelayTime, close);
}

// ---- intros ----

void BattleUI::PlayVersusEffect_PVE() {
  if (IsPlayVersusEffect_PVE()) return;
  const bool is_new = !VersusEffectObject_PVE;
  if (!ShowBanner("Intro_Boss", VersusEffectObject_PVE)) {
    ReportLoadedAfterDelay();
    return;
  }
  if (const Ref<BossRoundEffect> boss = is_new ? VersusEffectObject_PVE->GetInChildren<BossRoundEffect>() : nullptr) {
    const auto theme = TBL::ThemeOfMaze(Network().BattleMapID);
    boss->BossImage->SetObjectActive(theme && !theme->BossImage.empty());
    if (theme) boss->BossImage->sprite = theme->BossImage;
    boss->BossName->text = theme ? TBL::Text(theme->BossName) : "";
  }
  Sounds().PlaySound(BossSound);
}

// Shows an intro with the names of both players. Returns false if the intro can't be created.
bool BattleUI::PlayVersusEffect(const char* name, Ref<SceneObject>& banner, const VersusNames& names) {
  const bool is_new = !banner;
  if (!ShowBanner(name, banner)) return false;
  if (const Ref<VersusEffect> versus = is_new ? banner->GetInChildren<VersusEffect>() : nullptr) {
    versus->MyNickName = names.my_name;
    versus->MyGuildName = names.my_guild;
    versus->MyClassValue = names.my_class;
    versus->EnemyNickName = names.other_name;
    versus->EnemyGuildName = names.other_guild;
    versus->EnemyClassValue = names.other_class;
  }
  Sounds().PlaySound(VersusSound);
  return true;
}

void BattleUI::PlayVersusEffect_PVP(const std::string& my_name, const std::string& my_guild_name, int my_class,
    const std::string& enemy_name, const std::string& enemy_guild_name, int enemy_class) {
  if (IsPlayVersusEffect_PVP()) return;
  if (!PlayVersusEffect("Intro_PVP", VersusEffectObject_PVP,
          {.my_name = my_name,
              .my_guild = my_guild_name,
              .my_class = my_class,
              .other_name = enemy_name,
              .other_guild = enemy_guild_name,
              .other_class = enemy_class}))
    ReportDuelLoadedAfterDelay();
}

void BattleUI::PlayVersusEffect_COOP(const std::string& my_name, const std::string& my_guild_name, int my_class,
    const std::string& partner_name, const std::string& partner_guild_name, int partner_class) {
  if (IsPlayVersusEffect_COOP()) return;
  if (!PlayVersusEffect("Intro_CoOp", VersusEffectObject_COOP,
          {.my_name = my_name,
              .my_guild = my_guild_name,
              .my_class = my_class,
              .other_name = partner_name,
              .other_guild = partner_guild_name,
              .other_class = partner_class}))
    ReportLoadedAfterDelay();
}

void BattleUI::CheckVersusEffect_PVE() { CloseBannerIfEnded(VersusEffectObject_PVE, ReportLoaded); }
void BattleUI::CheckVersusEffect_PVP() {
  CloseBannerIfEnded(VersusEffectObject_PVP, {this, [this] { ReportDuelLoadedAfterDelay(); }});
}
void BattleUI::CheckVersusEffect_COOP() {
  CloseBannerIfEnded(VersusEffectObject_COOP, {this, [this] { ReportLoadedAfterDelay(); }});
}

// ---- rounds ----

void BattleUI::StartNormalRound(int round) {
  if (round <= 0) return;
  TouchBlock->SetObjectActive(false);
  if (NormalRoundEffectObject || !ShowBanner("Round_Normal", NormalRoundEffectObject)) return;
  if (const Ref<RoundNormal> number = NormalRoundEffectObject->GetInChildren<RoundNormal>())
    number->SetRoundInfo(round);
}

void BattleUI::StartBattleRound() {
  TouchBlock->SetObjectActive(false);
  if (!BattleRoundEffectObject) ShowBanner("Round_Hard", BattleRoundEffectObject);
}

void BattleUI::CloseRoundBannerIfEnded(Ref<SceneObject> banner) {
  CloseBannerIfEnded(banner, {this, [this, banner] {
    TouchBlock->SetObjectActive(false);
    if (banner) banner->Destroy();
  }});
}
void BattleUI::CheckNormalRound() { CloseRoundBannerIfEnded(NormalRoundEffectObject); }
void BattleUI::CheckBattleRound() { CloseRoundBannerIfEnded(BattleRoundEffectObject); }

// Tells the server that this client is ready for the fight. In mazes, no message is sent, because the server doesn't
// wait for one.
static void ReportReadyToFight() {
  if (!BattleManager::IsMaze()) NetworkVeltrane::SendBattleZoneCharacterLoadComplete();
}

void BattleUI::PlayRoundFightEffect() {
  CardDragManager& drag = *CardDragManager::Instance();
  drag.ReleaseCard(/*keeps_cell_marks=*/false);
  drag.DisplayCheckerRemove();
  drag.ResetCardUIEffect(/*hides_card_marks=*/true);
  RefreshPlayTimeScale(false);
  CloseCardInfoTooltip();
  ResetSlotPointerEffect();
  UIWorldSlotPanel->SetActive(false);
  RecordCall->SetActive(false);
  ShowTimer(false);
  if (!ShowBanner("Intro_Fight", RoundFightEffectObject)) {
    ReportReadyToFight();
    return;
  }
  Sounds().PlaySound(FightSound);
}
void BattleUI::CheckRoundFightEffect() { CloseBannerIfEnded(RoundFightEffectObject, ReportReadyToFight); }

void BattleUI::PlayBattleRoundResultEffect(RoundResultType result, bool is_draw) {
  if (result == RoundResultType::None || BattleRoundResultEffectObject) return;
  if (!ShowBanner("Round_result", BattleRoundResultEffectObject)) return;
  RoundResultEffect& effect = *BattleRoundResultEffectObject->GetInChildren<RoundResultEffect>();
  effect.CurrentResultEffectType = result;
  effect.IsDraw = is_draw;
}

void BattleUI::CheckBattleRoundResultEffect() {
  if (!ResultCompleteChecker) ResultCompleteChecker = BattleRoundResultEffectObject->GetInChildren<RoundResultEffect>();
  if (ResultCompleteChecker && !ResultCompleteChecker->FinishEffect) return;
  BattleRoundResultEffectObject->Destroy();
}

void BattleUI::ShowRoundLimitTimeCountDown() { ShowBanner("Counter", RoundLimitCountDownObject); }
void BattleUI::CloseRoundLimitTimeCountDown() {
  if (RoundLimitCountDownObject) RoundLimitCountDownObject->SetActive(false);
}

void BattleUI::PlayBurningTimeEffect() {
  if (!BurningTimeEffectObject) ShowBanner("BurningTime", BurningTimeEffectObject);
}
void BattleUI::StopBurningTimeEffect() {
  if (BurningTimeEffectObject) BurningTimeEffectObject->Destroy();
}

// ---- the end ----

template <class T>
static bool HasPlayingTween(const SceneObject& object) {
  bool any_playing = false;
  object.EachInChildren<T>([&](T& tween) { any_playing |= tween.tw && tween.tw->IsPlaying(); });
  return any_playing;
}

Routine BattleUI::PlayBattleEndEffect() {
  if (!ShowBanner("EndBattle", BattleEndEffectObject)) co_return;
  Sounds().PlaySound(EndSound);
  while (BattleEndEffectObject && (HasPlayingTween<TweenImageColor>(*BattleEndEffectObject) ||
                                      HasPlayingTween<TweenScale>(*BattleEndEffectObject)))
    co_await NextFrame{};
  co_await Seconds{EndDelay};
  UI().FadeOutPreviousScreen();
  if (BattleEndEffectObject) BattleEndEffectObject->Destroy();
}
