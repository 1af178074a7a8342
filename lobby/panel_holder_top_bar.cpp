// The part of PanelHolder that updates the top bar, the buttons for quests, guide missions and the season pass, and the
// avatar with the card packs.
#include "account/card_pack_info.h"
#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_character.h"
#include "lobby/lobby_class_effect.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/season_pass_ui.h"
#include "shop/shop_manager.h"
#include "tables/avatar_tables.h"
#include "tables/mission_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"
#include "ui/filled_fraction.h"
#include "ui/portrait.h"
#include "ui/ui_manager.h"

// The x positions of the banner that announces a completed step of a guide mission.
static constexpr float HiddenBannerX = -477, ShownBannerX = 0;

void PanelHolder::UpdateUserInfo() {
  cashText->text = User().TotalJewel_Text();
  goldText->text = User().Gold_txt();
  trophyText->text = engine::ToText(User().m_iTrophy);
  ShowPassPoints();
  UpdateLobbyClassInfoUI();
  UpdateProfileAndProgress();
}

void PanelHolder::UpdateProfileAndProgress() {
  NickNameText->text = User().UserName;
  levelText->text = engine::ToText(User().m_level);
  SetPreferCard();
  if (const auto level = TBL::NOLLOLEVELDATA_TABLE::FindById(User().m_level)) {
    ShowFraction(*levelGauge, *expText, TBL::ExpInLevel(*level, User().m_iEXP), level->Exp);
    levelFrame->sprite = level->ImagePath;
  }

  UpdateLobbyQuestIconUI();
  UpdateLobbyGuideMissionIcon();
  AddRedDotContentsUpdateInfo(RedDotContentsType::All);
}

void PanelHolder::ShowPassPoints() {
  const auto tier = TBL::SEASONPASSDATA_TABLE::FindById(User().m_curSeasonPassTier);
  const int needed_points = tier ? tier->SeasonPassPoint : 0;
  ShowFraction(*royalPassGauge, *royalPassText, User().m_iRoyalPass, needed_points);
  if (tier) seasonPassIcon->sprite = tier->NextSeasonPassIcon;
}

void PanelHolder::SetPreferCard() {
  ShowPortrait(User().PreferCardID, User().PrevSeasonClass, *characterIconBG, *characterIcon, *characterIconDeco);
}

void PanelHolder::UpdateLobbyQuestIconUI() {
  const auto quests = User().GetUserQuestInfo();
  if (!quests) return;
  if (const auto pack = TBL::ITEMDATA_TABLE::FindById(quests->QuestCardPackID)) questIcon->sprite = pack->ImagePath;
  questGauge->fill = FilledFraction(User().m_iQuestPoint, quests->QuestCardPackNeedPoint);
  // Starts a countdown to the next daily gift. When it ends, the badge of the quest button is updated.
  const DateTime now = Network().ServerClock();
  const auto is_waiting = [&](const DailyRewardInfoData& gift) { return !gift.complete && gift.WaitTime > now; };
  if (const auto next_gift = First(quests->DailyQuestInfoList, is_waiting))
    Countdown::Start(questIcon->object(), next_gift->WaitTime, [](TimeSpan) {},
        {this, [this] { AddRedDotContentsUpdateInfo(RedDotContentsType::Quest); }});
}

// ---- the class (a rank that the player reaches by trophies) ----

// First shows the class and the gauge as the player saw them last, and then moves the gauge to the current state.
void PanelHolder::UpdateLobbyClassInfoUI() {
  const int new_class = User().m_iClass;
  if (!TBL::CLASSDATA_TABLE::FindById(new_class)) return;
  const int old_class = std::exchange(User().PrevUpdateClass, new_class);
  const float fill = User().GetClassGaugeAmount();
  const float old_fill = std::exchange(User().PrevUpdateClassGaugeAmount, fill);
  AddRedDotContentsUpdateInfo(RedDotContentsType::ClassProgress);

  // If the previous motion is still running, Complete() runs the rest of it at once. Kill() would skip the rest, which
  // may announce a new class (see AnimateNewClass).
  if (class_motion_) class_motion_->Complete();
  if (old_class == 0) {
    ShowClass(new_class);
    classGuage->fill = fill;
    return;
  }
  ShowClass(old_class);
  classGuage->fill = old_fill;
  if (old_class != new_class) {
    AnimateNewClass(old_class, new_class, fill);
  } else if (old_fill != fill) {
    Motion& motion = Motion::Sequence(this);
    class_motion_ = &motion;
    motion.Append(Motion::To(*classGuage, &Picture::fill, fill, 1));
  }
}

void PanelHolder::ShowClass(int player_class) {
  classText->text = engine::ToText(player_class);
  if (const auto data = TBL::CLASSDATA_TABLE::FindById(player_class)) classIcon->sprite = data->ImagePath;
}

void PanelHolder::AnimateNewClass(int old_class, int new_class, float gauge_fill) {
  Motion& motion = Motion::Sequence(this);
  class_motion_ = &motion;
  motion.Append(Motion::To(*classGuage, &Picture::fill, new_class < old_class ? 0.f : 1.f, 0.5f));
  motion.Append({this, [this, new_class, old_class] {
    ShowClass(new_class);
    classGuage->fill = 0;
    const bool is_higher = new_class > old_class;
    User().NeedShowClassLevelup = is_higher;
    SetVisibleClassLevelUPMark(is_higher);
    if (!is_higher) SetLobbyAvatarEffect(new_class, /*shows_change_effect=*/false);
  }});
  motion.Append(Motion::To(*classGuage, &Picture::fill, gauge_fill, 0.5f));
}

void PanelHolder::SetVisibleClassLevelUPMark(bool is_visible) {
  // A battle destroys this page. The account keeps the value, so that the lobby shows the mark again after the battle.
  User().HasUnseenClass = is_visible;
  classLevelUpMark->SetObjectActive(is_visible);
}

// ---- guide missions, which lead new players through the game ----

void PanelHolder::UpdateLobbyGuideMissionIcon() {
  float progress = 0;
  if (const auto active = User().ActiveSubMission; active && !active->isComplete) {
    const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(active->subMissionID);
    progress = row ? FilledFraction(active->completeCount, TBL::MissionGoal(*row)) : 0;
  } else if (const auto mission = TBL::MISSIONDATA_TABLE::FindById(User().MissionID)) {
    const auto rewarded_steps =
        std::ranges::count_if(User().subMissionList, [](const auto& step) { return step->isGetReward; });
    progress = FilledFraction(static_cast<int>(rewarded_steps), static_cast<int>(mission->SubMissionGroup.size()));
  }
  guideMissionGauge->fill = progress;
  guideMissionClearObj->SetActive(User().MissionAllClear);
  guideMissionGaugeObj->SetActive(!User().MissionAllClear);
}

// Returns null if no step is complete. The player completes the steps in the order of the list. So the step before the
// active one is always complete, and without an active step, all steps are complete.
static Shared<SubMissionInfo> LastCompletedStep(const UserInfoManager& account) {
  const auto& steps = account.subMissionList;
  const auto active = std::ranges::find(steps, account.ActiveSubMission);
  if (active == steps.end()) return steps.empty() ? nullptr : steps.back();
  if ((*active)->isComplete) return *active;
  return active == steps.begin() ? nullptr : *std::prev(active);
}

static std::string BannerText(const UserInfoManager& account, const SubMissionInfo& step) {
  const auto mission = TBL::MISSIONDATA_TABLE::FindById(account.MissionID);
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(step.subMissionID);
  const std::string format = TBL::Text("GuideMission_Notice_Complete");
  const std::string title = mission ? TBL::Text(mission->MissionTitleText) : "";
  const std::string step_title = row ? TBL::Text(row->SubTitleText) : "";
  return format.empty() || title.empty() || step_title.empty() ? "" : engine::Format(format, title, step_title);
}

// Shows a banner for the step that the player has just completed. User().MissionAction stays true until the
// banner is shown.
void PanelHolder::MissionAction() {
  const BattleZoneType last_battle = Network().PrevBattleZoneType;
  const bool returns_to_mode_page = IsMaze(last_battle) || IsCoop(last_battle) || IsEventMode(last_battle);
  // OnLobbyLoadComplete is about to open this mode's page, and then resets PrevBattleZoneType. Until then, the banner
  // waits.
  if (returns_to_mode_page) return;
  // If something covers the lobby, ProcessWindowQueue will call this function again when the lobby is visible.
  if (SceneChangeManager::Instance().IsLoading() || !IsUncovered()) return;
  if (banner_motion_) banner_motion_->Kill();
  GuideMissionTweenObj->SetActive(false);
  if (!User().MissionAction || curIndex != Home) return;
  User().MissionAction = false;
  const auto step = LastCompletedStep(User());
  if (!step) return;
  GuideMissionTweenObj->SetActive(true);
  GuideMissionClearText->text = BannerText(User(), *step);
  SceneObject& banner = GuideMissionActionTween->object();
  banner.position = Vector3{HiddenBannerX, 0, banner.position->z};
  Motion& motion = Motion::Sequence(this);
  motion.Append(0.3f);
  motion.Append(Motion::X(banner, ShownBannerX, 0.5f));
  motion.Append(2.f);
  motion.Append(Motion::X(banner, HiddenBannerX, 0.5f));
  motion.OnComplete = {this, [this] { GuideMissionTweenObj->SetActive(false); }};
  banner_motion_ = &motion;
}

void PanelHolder::SeasonPassUpdate() {
  seasonPassGoldRecevieObj->SetActive(
      User().m_curSeasonPassGoldPoint > 0 || User().m_curSeasonPassTier > SeasonPassUI::LastTier);
  seasonPassRewardRecevieObj->SetActive(User().GetSeasonPassRewardRedDotCount() > 0);
  const bool has_pass = User().m_bSeasonPass;
  if (NolloPassCheck->active() != has_pass) {
    NolloPassCheck->SetActive(has_pass);
    NolloPassNotice->SetActive(!has_pass);
    if (UI().lobbyDeckInfo) UI().lobbyDeckInfo->UpdateToggle();  // the pass unlocks another deck
    // The pass shortens the waiting times of card packs, so the slots must show the new times.
    for (const auto& slot : LobbyCardPackSlotList) slot->NeedUpdateCardPackSlot = true;
    ShopManager::Instance().DisplayShopUI();  // the shop offers the pass only to players without one
  }
  AddRedDotContentsUpdateInfo(RedDotContentsType::SeasonPass);
}

// ---- the avatar ----

void PanelHolder::SetLobbyAvatar(int avatar_id) {
  if (LobbyCharacter) LobbyCharacter->Destroy();
  const auto avatar = TBL::AVATARINFODATA_TABLE::FindById(avatar_id);
  if (!avatar) return;
  if (const auto character = ResourceManager::Instance().InstantiateAtCenter(avatar->AVTLobbyPrefab, *CharacterPos))
    LobbyCharacter = character;
}

void PanelHolder::SetLobbyAvatarEffect(int player_class, bool shows_change_effect) {
  if (!AvatarEffectPos) return;
  if (LobbyAvatarEffect) LobbyAvatarEffect->Destroy();
  const std::string name = engine::Format("Avatar_Class_{0:D2}", player_class);
  if (!PrefabConstData::IsExistPrefabInfo(name)) return;
  const Ref<SceneObject> effect =
      ResourceManager::Instance().InstantiateAtCenter(PrefabConstData::GetPrefab(name), *AvatarEffectPos);
  if (!effect) return;
  LobbyAvatarEffect = effect;
  effect->Get<LobbyClassEffect>()->ShowChangeEffect = shows_change_effect;
}

// Updates all slots for card packs, and lets the avatar hold the pack that is being unlocked. If several are being
// unlocked, the avatar holds the one that was started last. LOpenTime is the time of the start.
void PanelHolder::SetAvatarCardPack() {
  const auto& packs = User().CardPackInfoList;
  int held_slot = -1;
  for (size_t i = 0; i < std::min(packs.size(), LobbyCardPackSlotList.size()); ++i) {
    LobbyCardPackSlot& slot = *LobbyCardPackSlotList[i];
    slot.info = packs[i];
    slot.SetCardPack();
    const bool is_being_unlocked =
        packs[i]->LOpenTime > 0 && slot.CurState != LobbyCardPackSlot::CaraPackState::CompleteOpen;
    const bool is_latest = held_slot < 0 || packs[i]->LOpenTime > packs[held_slot]->LOpenTime;
    if (is_being_unlocked && is_latest) held_slot = static_cast<int>(i);
  }
  const Ref<::LobbyCharacter> character = UI().lobbyCharacter;
  if (held_slot >= 0 && character) character->StartCardPack(held_slot);
}
