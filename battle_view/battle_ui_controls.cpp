// Buttons, emoticons and details of cards on the battle's screen. Buttons that change the battle send a request to the
// server. In the tutorial, which has no server, they change the battle directly.
#include "account/user_info_manager.h"
#include "app/dev_console.h"
#include "app/veltrane_app.h"
#include "battle_view/auto_battle_play_agent.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card_info_tooltip.h"
#include "battle_view/game_manager.h"
#include "battle_view/round_banners.h"
#include "battle_view/slot.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "engine/camera.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "engine/random.h"
#include "lobby/emoticon_ani.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "tables/avatar_tables.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"
#include "tutorial/tutorial_agent.h"
#include "ui/common_popup.h"
#include "ui/popup_manager.h"

static constexpr Color SkipRequestedColor{0.86f, 0.86f, 0.86f, 0.5f}, White{1, 1, 1, 1};

static void ShowRefusal(const std::string& text_key) {
  if (const std::string text = TBL::Text(text_key); !text.empty()) Popups().ShowRefusal(text);
}
static void SetVisible(const Ref<Picture>& picture, bool is_visible) { picture->SetObjectActive(is_visible); }

// ---- auto-play ----

void BattleUI::OnClickAutoButton() {
  if (!AutoButton->object().active()) return;
  if (BattleManager::IsMaze() && !User().IsClearedMaze(Network().BattleMapID)) {
    ShowRefusal("PVP_Alert_DisableAuto");
    return;
  }
  Auto = !Auto;
  SetVisible(AutoButtonImage_ON, Auto);
  SetVisible(AutoEnableEffect, Auto);
  if (Auto) {
    agent_ = &object().AddChild("AutoBattlePlayAgent").Add<AutoBattlePlayAgent>();
    Battle().UsedAutoBattle = true;
  } else if (agent_) {
    agent_->ResetAutoProcess();
    agent_->object().Destroy();
  }
}

void BattleUI::SetAutoButtonActive(bool is_active) { AutoButton->SetObjectActive(is_active); }
void BattleUI::ResetAutoProcess() {
  if (agent_ && AutoButton->object().active()) agent_->ResetAutoProcess();
}
void BattleUI::ResetAutoProcessCurrentRound() {
  if (agent_ && AutoButton->object().active()) agent_->ResetCurrentRound();
}

// ---- time ----

void BattleUI::OnClickTimerSkipButton() {
  if (BattleManager::IsTutorial())
    TutorialAgent::Instance().skip = true;
  else if (!Auto)
    SetToggleCardSetupTimerSkip();
}

void BattleUI::SetToggleCardSetupTimerSkip() {
  if (!Battle().m_bDrawCardEffectComplete) return;
  SetSkipButtonInfo(!m_bWantSkip);
  NetworkVeltrane::SendBattleZoneSkipWaitTime(m_bWantSkip);
}

void BattleUI::SetSkipButtonInfo(bool wants_skip) {
  m_bWantSkip = wants_skip;
  TimerSkipImage->color = wants_skip ? SkipRequestedColor : White;
}

void BattleUI::OnClickPlayTimeScaleButton() {
  constexpr float Step = 0.5f;
  m_fPlayTimeScale = m_fPlayTimeScale + Step > m_fMaxPlayTimeScale ? 1 : m_fPlayTimeScale + Step;
  RefreshPlayTimeScale(false);
}

// If `reset_time` is true, sets the game to normal speed. If it is false, updates the speed button, and sets the speed
// that the player has chosen. The chosen speed only applies during fights.
void BattleUI::RefreshPlayTimeScale(bool reset_time) {
  if (!reset_time) {
    SetVisible(TimeScaleButtonOn, m_fPlayTimeScale > 1);
    SetVisible(TimeScaleButtonEffect, m_fPlayTimeScale > 1);
  }
  const bool is_fighting = Battle().m_eCurrentBattleState == BattleGameState::Play && !Battle().RoundBattleEnd;
  engine::Clock::scale = is_fighting && !reset_time ? m_fPlayTimeScale : 1;
}

// ---- giving up ----

void BattleUI::OnClickExit() {
  if (TouchBlock->shown()) return;  // TouchBlock doesn't block the Escape key, which also calls this function
  if (CommonPopup::IsOpenOrQueued()) return;
  if (BattleEndEffectObject || Battle().resultPopup) return;  // the battle is over
  CloseBattleRoundRecordUI();
  CommonPopup::ShowCommonPopup(TBL::Text("Popup_Surrender_Title"), TBL::Text("Popup_Surrender_Info"),
      TBL::Text("Button_Ok", "예"), TBL::Text("Button_Back", "아니오"), {this, [this] { ProcessBattleGiveup(); }},
      nullptr);
}

void BattleUI::ProcessBattleGiveup() {
  if (Auto) OnClickAutoButton();
  Sounds().StopSound();
  RefreshPlayTimeScale(true);
  NetworkVeltrane::SendBattleZoneGiveup();
}

void BattleUI::OnClickClose(Action<>) {
  if (IsShowCardInfoTooltip()) {
    CloseCardInfoTooltip();
    return;
  }
  CloseNolloMenuUI();
  OnClickExit();
}

// ---- spending soul points ----

void BattleUI::RequestCardCreate() {
  if (!Battle().m_bDrawCardEffectComplete || Battle().IsPlayCardCreateEffect()) {
    ShowRefusal("Ingame_Error0006");
    return;
  }
  const auto me = Battle().GetMyBattleUserInfo();
  if (!me) return;
  if (me->SoulPoint < Battle().SPGaugePoint) {
    ShowRefusal("Ingame_Error0001");
  } else if (Auto) {
    ShowRefusal("PVP_Alert_AutoStatus");
  } else if (BattleManager::IsTutorial()) {
    TutorialAgent::Instance().CreateCard();
  } else if (!Network().TryBeginRequest<NetworkVeltrane::C2S_Battle_Zone_Card_Create>()) {
    Popups().ShowRefusal(TBL::Text("PVP_Alert_CoolTime", "잠시 후에 다시 시도하세요."));
  } else {
    NetworkVeltrane::SendRequestCardCreate();
  }
}

// Converts soul points to a soul charge or, in co-op, gives them to the partner.
void BattleUI::OnClickMySoulPointBubble() {
  if (BattleManager::IsTutorial()) {
    const auto me = Battle().GetMyBattleUserInfo();
    if (me && me->SoulPoint >= Battle().SPGaugePoint)
      Battle().UpdateSoulPoint(
          me, me->SoulPoint, me->SoulPoint - Battle().SPGaugePoint, ClampedSum(me->ChargedSoulPoint, 1), 0);
    return;
  }
  using Request = NetworkVeltrane::C2S_Battle_Zone_SoulPoint_Charge;
  if (!Network().CanBeginRequest<Request>()) return;
  if (BattleManager::IsCoop()) {
    if (!Battle().IsEnableSoulGive(true)) return;
    ++Battle().SoulGiveCount;
  } else if (Network().BattleZoneType != BattleZoneType::None && !Battle().IsEnableSoulCharge(true)) {
    return;
  }
  NetworkVeltrane::SendBattleZoneSoulPointCharge();
  const float delay = VeltraneApp::Instance().GetGameConstantDataFloatValue("SoulChargingDelaytime");
  // The callback's owner is Network() and not this screen, so that the request is ended even if the battle is over.
  CoroutineEx::StartWaitThenCallback(delay > 0 ? delay : 0.5f, {&Network(), [] { Network().EndRequest<Request>(); }});
}

// ---- the portrait's menu, and emoticons ----

void BattleUI::OnClickMyPortrait() { MyMenu->SetActive(!MyMenu->active()); }

void BattleUI::CloseNolloMenuUI() {
  SetVisible(NolloMenuBG, false);
  SetVisible(NolloMenuBGEvent, false);
  MyMenu->SetActive(false);
  EmoticonMenu->SetActive(false);
}

void BattleUI::PlayEmoticon(int emoticon_id, bool is_my_emoticon) {
  const auto row = emoticon_id > 0 && UseEmoticon ? TBL::EMOTICONDATA_TABLE::FindById(emoticon_id) : nullptr;
  const Ref<SceneObject> parent = is_my_emoticon ? MyEmoticonPositionObject : UserEmoticonPositionObject;
  if (!row || !parent) return;
  Ref<SceneObject>& emoticon = is_my_emoticon ? MyEmoticonPlayObject : UserEmoticonPlayObject;
  Ref<EmoticonAni>& animation = is_my_emoticon ? MyEmoticonPlayAni : UserEmoticonPlayAni;
  if (emoticon) emoticon->Destroy();
  emoticon = PrefabConstData::Make(row->PrefabPath, *parent);
  animation = emoticon ? emoticon->Get<EmoticonAni>() : nullptr;
  if (!animation) return;
  animation->CurEmoticonPlayType = EmoticonPlayType::InGame;
  animation->SetPlay();
}

bool BattleUI::IsMyEmoticonPlay() const { return MyEmoticonPlayAni && !MyEmoticonPlayAni->FinishPlay; }
bool BattleUI::IsUserEmoticonPlay() const { return UserEmoticonPlayAni && !UserEmoticonPlayAni->FinishPlay; }

void BattleUI::ProcessEmoticonPlay() {
  for (const auto& [emoticon, animation] :
      {std::pair(MyEmoticonPlayObject, MyEmoticonPlayAni), std::pair(UserEmoticonPlayObject, UserEmoticonPlayAni)})
    if (emoticon && animation && animation->FinishPlay) emoticon->Destroy();
}

// ---- details of a card ----

void BattleUI::ShowCardInfoTooltip(int card_id, int card_grade, int card_level,
    const List<TooltipCardSupportInfo>& support_cards, bool is_enemy, float position_y, Action<> close_callback) {
  if (!BattleEtcEffectObject) return;
  const bool is_new = !CardInfoTooltipObject;
  if (is_new) CardInfoTooltipObject = PrefabConstData::Make("CardInfoTooltip", *BattleEtcEffectObject);
  if (!CardInfoTooltipObject) return;
  const Ref<CardInfoTooltip> tooltip = CardInfoTooltipObject->Get<CardInfoTooltip>();
  tooltip->SetCardInfoTooltipInfo(
      card_id, card_grade, card_level, support_cards, is_enemy, position_y, std::move(close_callback));
  if (!is_new) tooltip->SetVisible(true);  // a new tooltip is already visible, and shows the card in OnStart
}

void BattleUI::CloseCardInfoTooltip() {
  if (IsShowCardInfoTooltip()) CardInfoTooltipObject->Get<CardInfoTooltip>()->SetVisible(false);
}

// ---- utility cards of this round ----

Ref<UsedUtilCard> BattleUI::FindUsedUtilCard(int card) const {
  const Ref found = UsedUtilCardObject ? UsedUtilCardObject->Find(engine::Format("UsedUtilcard_{0}", card)) : nullptr;
  return found ? found->Get<UsedUtilCard>() : nullptr;
}

void BattleUI::AddUsedUtilCard(int card_id, int card_grade) {
  if (card_grade <= 0 || card_id <= 0 || !UsedUtilCardObject) return;
  if (const Ref<UsedUtilCard> used = FindUsedUtilCard(card_id)) {
    used->IncreaseUtilCardUseCount();
    return;
  }
  const Ref<SceneObject> card_object = PrefabConstData::Make("UsedUtilCard", *UsedUtilCardObject);
  if (!card_object) return;
  card_object->name = engine::Format("UsedUtilcard_{0}", card_id);
  const Ref<UsedUtilCard> used = card_object->Get<UsedUtilCard>();
  used->m_iUtilCardID = card_id;
  used->m_iUtilCardGrade = card_grade;
}

bool BattleUI::IsEnableUseUtilCard(int card_id, int card_grade) const {
  if (card_grade <= 0 || card_id <= 0) return false;
  const Ref<UsedUtilCard> used = FindUsedUtilCard(card_id);
  return !used || used->IsEnableUseUtilCard(card_grade);
}

void BattleUI::ClearUsedUtilCard() {
  for (SceneObject* used : std::vector(UsedUtilCardObject->children())) used->Destroy();
}

// ---- for auto-play ----

int BattleUI::GetAutoUseTrapPositionIndex(int trap_apply_team_type) const {
  List<int> team_cells, enemy_cells;  // only cells with a card
  for (const Ref<Slot>& slot : UIWorldSlotList)
    if (slot->m_CardInfo.IsValid()) (slot->IsEnemyBattleSlot() ? enemy_cells : team_cells).push_back(slot->SlotIndex);
  const auto random_cell = [](const List<int>& cells) {
    return cells.empty() ? -1 : cells[engine::Random::Range(0, static_cast<int>(cells.size()))];
  };
  switch (static_cast<SKillApplyType>(trap_apply_team_type)) {
    case SKillApplyType::SameTeam: return random_cell(team_cells);
    case SKillApplyType::EnemyTeam: return random_cell(enemy_cells);
    default: return -1;
  }
}

void BattleUI::PlaySound(int sound_id) {  // not used at present
  if (sound_id > 0) Sounds().PlaySound(sound_id);
}

// ---- buttons for developers ----

void BattleUI::OnClickConsole() {
  if (Console::DevConsole::Instance) Console::DevConsole::Instance->OpenColsole();
}

void BattleUI::OnClickShadow() {
  Battle().SetShadow(!Battle().shadow);
  if (ShadowBtnText) ShadowBtnText->text = Battle().shadow ? "Shadow\nOn" : "Shadow\nOff";
}

void BattleUI::OnClickCameraPos() {
  GameManager::Instance().OnClickCameraChangePos();
  DisplayCameraRotX();
}

void BattleUI::DisplayCameraRotX() {
  if (CameraRotBtnText)
    CameraRotBtnText->text =
        engine::Format("{0}\n{1}", "Degree", engine::WorldRotation(engine::Camera::Main()->object()).ToDegrees().x);
}
