// Banners of the battle. While one plays, BattleManager waits, and calls its Check function in each step.
#include "account/user_info_manager.h"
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
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"
#include "ui/ui_tween_complete_check.h"

COMPONENT(BossRoundEffect, Component) { FIELDS(BossImage, BossName) }

static constexpr int FightSound = 100007, BossSound = 100048, VersusSound = 100052;
static constexpr float ReadyDelay = 0.8f, EndDelay = 1;

static void TellLoaded() { NetworkVeltrane::SendBattleZoneLoadComplete(); }

void BattleUI::TellLoadedSoon() { CoroutineEx::StartWaitThenCallback(*this, ReadyDelay, TellLoaded); }
void BattleUI::TellDuelLoadedSoon() {
  if (!BattleManager::IsTutorial()) TellLoadedSoon();
}

// False when there is no such banner.
bool BattleUI::ShowBanner(const char* name, Ref<SceneObject>& banner) {
  if (!BattleEtcEffectObject) return false;
  if (banner)
    banner->SetActive(true);
  else
    banner = PrefabConstData::Make(name, *BattleEtcEffectObject);
  return bool(banner);
}

// Closes a banner once its motions have ended and its CloseDelayTime has passed. Called again and again until then.
void BattleUI::CloseBanner(Ref<SceneObject> banner, Action<> closed) {
  const Action<> close{this, [this, banner, closed] {
    if (banner) banner->SetActive(false);
    CompleteChecker = nullptr;
    closed();
  }};
  if (!CompleteChecker) CompleteChecker = banner->Get<UITweenCompleteCheck>();
  if (!CompleteChecker) return close();
  if (CompleteChecker->CheckTweenComplete())
    CoroutineEx::StartWaitThenCallback(*this, CompleteChecker->CloseDelayTime, close);
}

// ---- intros ----

void BattleUI::PlayVersusEffect_PVE() {
  if (IsPlayVersusEffect_PVE()) return;
  const bool made = !VersusEffectObject_PVE;
  if (!ShowBanner("Intro_Boss", VersusEffectObject_PVE)) return TellLoadedSoon();
  if (const Ref<BossRoundEffect> boss = made ? VersusEffectObject_PVE->GetInChildren<BossRoundEffect>() : nullptr) {
    const auto theme = TBL::MAZETHEMEDATA_TABLE::FindById(User().MazeThemeID);
    boss->BossImage->SetShown(theme && !theme->BossImage.empty());
    if (theme) boss->BossImage->sprite = theme->BossImage;
    boss->BossName->text = theme ? TBL::Text(theme->BossName) : "";
  }
  Sounds().PlaySound(BossSound);
}

// The names are set when the banner is made, before it starts, and stay the same.
bool BattleUI::PlayVersusEffect(const char* name, Ref<SceneObject>& banner, const VersusNames& names) {
  const bool made = !banner;
  if (!ShowBanner(name, banner)) return false;
  if (const Ref<VersusEffect> versus = made ? banner->GetInChildren<VersusEffect>() : nullptr) {
    versus->MyNickName = names.mine;
    versus->MyGuildName = names.my_guild;
    versus->MyClassValue = names.my_class;
    versus->EnemyNickName = names.other;
    versus->EnemyGuildName = names.other_guild;
    versus->EnemyClassValue = names.other_class;
  }
  Sounds().PlaySound(VersusSound);
  return true;
}

void BattleUI::PlayVersusEffect_PVP(const std::string& MyName, const std::string& MyGuildName, int MyClass,
    const std::string& EnemyName, const std::string& EnemyGuildName, int EnemyClass) {
  if (IsPlayVersusEffect_PVP()) return;
  if (!PlayVersusEffect(
          "Intro_PVP", VersusEffectObject_PVP, {MyName, MyGuildName, MyClass, EnemyName, EnemyGuildName, EnemyClass}))
    TellDuelLoadedSoon();
}

void BattleUI::PlayVersusEffect_COOP(const std::string& MyName, const std::string& MyGuildName, int MyClass,
    const std::string& PartnerName, const std::string& PartnerGuildName, int PartnerClass) {
  if (IsPlayVersusEffect_COOP()) return;
  if (!PlayVersusEffect("Intro_CoOp", VersusEffectObject_COOP,
          {MyName, MyGuildName, MyClass, PartnerName, PartnerGuildName, PartnerClass}))
    TellLoadedSoon();
}

void BattleUI::CheckVersusEffect_PVE() { CloseBanner(VersusEffectObject_PVE, TellLoaded); }
void BattleUI::CheckVersusEffect_PVP() {
  CloseBanner(VersusEffectObject_PVP, {this, [this] { TellDuelLoadedSoon(); }});
}
void BattleUI::CheckVersusEffect_COOP() {
  CloseBanner(VersusEffectObject_COOP, {this, [this] { TellLoadedSoon(); }});
}

// ---- rounds ----

void BattleUI::StartNormalRound(int Round) {
  if (Round <= 0) return;
  TouchBlock->SetShown(false);
  if (NormalRoundEffectObject || !ShowBanner("Round_Normal", NormalRoundEffectObject)) return;
  if (const Ref<RoundNormal> number = NormalRoundEffectObject->GetInChildren<RoundNormal>())
    number->SetRoundInfo(Round);
}

void BattleUI::StartBattleRound() {
  TouchBlock->SetShown(false);
  if (!BattleRoundEffectObject) ShowBanner("Round_Hard", BattleRoundEffectObject);
}

void BattleUI::CloseRound(Ref<SceneObject> banner) {
  CloseBanner(banner, {this, [this, banner] {
    TouchBlock->SetShown(false);
    if (banner) banner->Destroy();
  }});
}
void BattleUI::CheckNormalRound() { CloseRound(NormalRoundEffectObject); }
void BattleUI::CheckBattleRound() { CloseRound(BattleRoundEffectObject); }

static void TellReady() {
  if (!BattleManager::IsMaze()) NetworkVeltrane::SendBattleZoneCharacterLoadComplete();
}

void BattleUI::PlayRoundFightEffect() {
  CardDragManager& drag = *CardDragManager::Instance();
  drag.ReleaseCard(false);
  drag.DisplayCheckerRemove();
  drag.ResetCardUIEffect(true);
  RefreshPlayTimeScale(false);
  CloseCardInfoTooltip();
  ResetSlotPointerEffect();
  UIWorldSlotPanel->SetActive(false);
  RecordCall->SetActive(false);
  ShowTimer(false);
  if (!ShowBanner("Intro_Fight", RoundFightEffectObject)) return TellReady();
  Sounds().PlaySound(FightSound);
}
void BattleUI::CheckRoundFightEffect() { CloseBanner(RoundFightEffectObject, TellReady); }

void BattleUI::PlayBattleRoundResultEffect(RoundResultType Result) {
  if (Result == RoundResultType::None || BattleRoundResultEffectObject) return;
  if (ShowBanner("Round_result", BattleRoundResultEffectObject))
    BattleRoundResultEffectObject->GetInChildren<RoundResultEffect>()->CurrentResultEffectType = Result;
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
static bool Plays(const SceneObject& object) {
  bool plays = false;
  object.EachInChildren<T>([&](T& tween) { plays |= tween.tw && tween.tw->IsPlaying(); });
  return plays;
}

Routine BattleUI::PlayBattleEndEffect() {
  if (!ShowBanner("EndBattle", BattleEndEffectObject)) co_return;
  while (BattleEndEffectObject &&
         (Plays<TweenImageColor>(*BattleEndEffectObject) || Plays<TweenScale>(*BattleEndEffectObject)))
    co_await NextFrame{};
  co_await Seconds{EndDelay};
  UI().SoftenChange();
  if (BattleEndEffectObject) BattleEndEffectObject->Destroy();
}
