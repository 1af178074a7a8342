#include "lobby/new_card_info_popup.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/asset_bundle_manager.h"
#include "core/coroutine_ex.h"
#include "engine/format.h"
#include "engine/unicode.h"
#include "lobby/collection_packets.h"
#include "lobby/lobby_card.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/profile_packets.h"
#include "net/network_manager.h"
#include "protocol/collection_generated.h"
#include "tables/character_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/item_icon.h"
#include "ui/ui_button_sound.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(NewCardInfoPopup, UIPopupBase) {
  FIELDS(videoImage, Video, cover, coverCard, CardGradeIcon, Card_GradeBG, Card_Image, Card_Frame, Card_RatingFrame,
      Card_ClassType, Stars, Star, AllStars, CharacterName, LevelText, Gauge, GaugeCount, MAXGauge, RepresentOn,
      RepresentOff)
  FIELDS(Battle, Info, Skill, SkillInfoBG, Battle_Dec, Info_HP, Info_SP, Info_ATTACK, Info_DEFFENCE, Info_ATTACK_SPEED,
      Info_SKILL_DEFFENCE, Info_CRITICAL, Info_ATTACK_RANGE, Info_CRITICAL_CHANCE, Info_MOVE_SPEED, Info_NextHP,
      Info_NextATTACK, Info_NextDEFFENCE, Info_NextATTACK_SPEED)
  FIELDS(UseBtn, LevelupOnBtn, LevelupOnText, LevelupGoldIcon, LevelupRewardIcon, LevelupOnValueText, LevelupOffBtn,
      LevelupOffValueText, CloseBtn, StarUpBtn, TutorialObj)
  CALLS(OnClickUse, OnClickClose, OnClickStarUP, OnClickCardUpgrade, OnClickPreferCard)
}

static constexpr int MostStars = 5;
static constexpr int LastStatsLevel = 15;  // the table of stats ends here, even if cards can reach higher levels

Ref<NewCardInfoPopup> NewCardInfoPopup::ShowCardInfoPopup(Ref<LobbyCard> lobbyCard, Action<>) {
  return OpenWindow<NewCardInfoPopup>("NewCardInfoPopup", lobbyCard);
}

void NewCardInfoPopup::OnCreated() {
  UIPopupBase::OnCreated();
  for (engine::Event<>* changed : {&User().AmountsChanged, &User().CollectionChanged})
    changed->Add({this, [this] {
      if (shown() && CurlobbyCard) Refresh(false);
    }});
  if (const Ref list = Skill->Find("SkillList"))
    for (SceneObject* row : list->children())
      skillStatusIcon.push_back({row->Find("icon")->Get<Picture>(), row->Find("name")->Get<Label>(),
          row->Find("value")->Get<Label>(), row->Find("nextValue")->Get<Label>(), row});
  Video->Prepared.Add({this, [this] {
    CoroutineEx::StartNextUpdateCallback(*this, {this, [this] {
      if (NeedVideoPause) Video->Pause();
      cover->SetObjectActive(false);
    }});
  }});
}

void NewCardInfoPopup::SetPopup(Ref<LobbyCard> lobbyCard) {
  FitScreen();
  CurlobbyCard = lobbyCard;
  NeedVideoPause = false;
  star = 1;
  SetOnlyPress(*UseBtn, {this, [this] { OnClickUse(); }});
  Refresh(true);
}

// ---- the card ----

void NewCardInfoPopup::Refresh(bool bInitializeVideo) {
  ShowLevelupGoldInfo = true;
  LevelupRewardPoint = LevelupGoldCost = 0;
  LevelupOnBtnUpdateTime = 0;
  const CardDataInfo& own = *CurlobbyCard->CardData;
  if (const auto card = TBL::CARDDATA_TABLE::FindById(own.CardID)) {
    CharacterName->text = TBL::Text(card->CardName);
    const bool can_represent = own.CardType == E_CARDTYPE::Character && !CurlobbyCard->IsNonHaveCard;
    const bool represents = User().PreferCardID == own.CardID;
    RepresentOn->SetObjectActive(can_represent && represents);
    RepresentOff->SetObjectActive(can_represent && !represents);
    if (bInitializeVideo) StartVideo(card->VideoPath);
    ShowPictures();
    ShowProgress();
    ShowStats();
  }
  UseBtn->SetObjectActive(!CurlobbyCard->IsNonHaveCard && !CurlobbyCard->IsDeck);
}

void NewCardInfoPopup::StartVideo(const std::string& path) {
  const std::string file =
      AssetBundles::AssetBundleManager::Instance().Core.GetFullPathWithExt_By_PathKey(path, engine::AssetKind::Video);
  cover->SetObjectActive(true);
  Video->Stop();
  if (file.empty()) return;  // the cover stays
  const VeltraneApp& app = VeltraneApp::Instance();
  Video->address = app.veltrane_service_config_url + "/" + VeltraneApp::GetRuntimePlatformName_ToLower() + "/" +
                   engine::ToLower(file);
  Video->volume = static_cast<float>(User().UserGameOptionInfo.Game_EffectSoundVolume) * 0.01f;
  Video->Prepare();
}

void NewCardInfoPopup::ShowPictures() {
  const CardDataInfo& own = *CurlobbyCard->CardData;
  const bool character = own.CardType == E_CARDTYPE::Character;
  CardGradeIcon->sprite = own.RatingIcon_Path();
  Card_GradeBG->sprite = own.RatingBG_Path();
  Card_Image->sprite = coverCard->sprite = TBL::CardPicture(own.CardID, TBL::CardLook::Deck);
  if (const auto frame = TBL::CARDRATINGFRAMEDATA_TABLE::FindById(own.CardRating)) {
    Card_Frame->sprite = frame->CardRatingFrame;
    Card_RatingFrame->sprite = character ? frame->RatingTypeFrame : frame->SupportRatingTypeFrame;
  }
  Card_ClassType->SetCardClassIcon(own.CardClassType, SpriteAlignment::BottomCenter, SpriteAlignment::TopCenter, false);
}

void NewCardInfoPopup::ShowProgress() {
  const CardDataInfo& own = *CurlobbyCard->CardData;
  LevelText->text = engine::Format("LV {0}", own.Level);
  GaugeCount->text = engine::Format("{0}/{1}", own.NowCardCount, own.NextCardLevelCount);
  const float progress = own.NowCardCount != 0 ? own.Progress() : 0;
  Gauge->SetQuietly(progress);
  MAXGauge->SetActive(false);
  if (CurlobbyCard->IsNonHaveCard) {
    if (own.NowCardCount == 0) GaugeCount->text = TBL::Text("Popup_CardInfo_NotOwned", "미획득");
    LevelupOnBtn->SetObjectActive(false);
    LevelupOffBtn->SetObjectActive(false);
    return;
  }
  const auto step = own.Level < VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel")
                        ? TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(own.CardRating, own.Level))
                        : nullptr;
  if (!step) {
    GaugeCount->text = "";
    MAXGauge->SetActive(true);
    return RefreshLevelupButton(false, "MAX");
  }
  const auto price = TBL::ITEMDATA_TABLE::FindById(step->ItemID);
  const bool ready = price && User().NeedCostItemCount(price->ItemType, step->UpgradeCost) && progress >= 1;
  if (ready) {
    LevelupGoldCost = step->UpgradeCost;
    LevelupRewardPoint = step->Exp;
  }
  RefreshLevelupButton(ready, engine::ToText(step->UpgradeCost));
  if (ready) RefreshLevelupOnButton(true, LevelupGoldCost);
}

// ---- levelling up ----

void NewCardInfoPopup::RefreshLevelupButton(bool enable, const std::string& text) {
  LevelupOnBtn->SetObjectActive(enable);
  LevelupOffBtn->SetObjectActive(!enable);
  if (!enable)
    LevelupOffValueText->text = text;
  else if (const auto level = TBL::NOLLOLEVELDATA_TABLE::FindById(User().m_level))
    LevelupRewardIcon->sprite = level->ImagePath;
}

void NewCardInfoPopup::RefreshLevelupOnButton(bool showGold, int value) {
  LevelupOnText->text =
      ShowLevelupGoldInfo ? TBL::Text("Popup_CardInfo_LVUp", "레벨업") : TBL::Text("Popup_CardInfo_AccountExp", "보상");
  LevelupGoldIcon->SetObjectActive(showGold);
  LevelupRewardIcon->SetObjectActive(!showGold);
  LevelupOnValueText->text =
      engine::Format(showGold ? "<color=#ffffff>{0}</color>" : "<color=#ffe400>+{0}</color>", value);
}

// The level-up button alternates between the price and the reward.
void NewCardInfoPopup::OnFixedStep() {
  static constexpr float Turn = 1;
  if (!LevelupOnBtn->object().Shown()) return;
  LevelupOnBtnUpdateTime += engine::Clock::delta;
  if (LevelupOnBtnUpdateTime < Turn) return;
  LevelupOnBtnUpdateTime = 0;
  ShowLevelupGoldInfo = !ShowLevelupGoldInfo;
  RefreshLevelupOnButton(ShowLevelupGoldInfo, ShowLevelupGoldInfo ? LevelupGoldCost : LevelupRewardPoint);
}

void NewCardInfoPopup::OnClickCardUpgrade() {
  if (Network().PassGate<NetworkVeltrane::C2S_User_Card_Upgrade>())
    NetworkVeltrane::SendCardUpgrade(CurlobbyCard->CardData->CardID);
}

// ---- stats ----

void NewCardInfoPopup::ShowStats() {
  const CardDataInfo& own = *CurlobbyCard->CardData;
  const int now = TBL::StatsKey(own.CardID, star, own.Level);
  SetInfoData(own.CardID, now, own.Level < LastStatsLevel ? now + 1 : 0, star);
}

void NewCardInfoPopup::OnClickStarUP() {
  star = star % MostStars + 1;
  ShowStats();
}

static const char* SpeedKey(float seconds_a_cell) {
  return seconds_a_cell <= 0.3f ? "MoveSpeed_Fast" : seconds_a_cell <= 0.5f ? "MoveSpeed_Normal" : "MoveSpeed_Slow";
}

void NewCardInfoPopup::SetInfoData(int CardID, int CurStatsID, int NextStatsID, int star) {
  Battle_Dec->text = UIManager::GetCardSkillDescription(CardID, CurStatsID);
  AllStars->SetActive(star == MostStars);
  Star->SetActive(star != MostStars);
  for (size_t i = 0; i < Stars.size(); ++i) Stars[i]->SetObjectActive(static_cast<int>(i) < star);

  const auto now = TBL::STATSDATA_TABLE::FindById(CurStatsID);
  const bool character = CurlobbyCard->CardData->CardType == E_CARDTYPE::Character;
  Info->SetActive(character);
  Skill->SetActive(now && !now->List.empty());
  ShowBonuses(now ? now->List : List<int>());
  if (!character) return;

  const auto value = [&](const Ref<Label>& label, const char* format, auto... members) {
    label->text = now ? engine::Format(format, (*now).*members...) : "...";
  };
  value(Info_HP, "{0}", &TBL::STATSDATA::MaxHP);
  value(Info_SP, "{0}/{1}", &TBL::STATSDATA::StartSp, &TBL::STATSDATA::MaxSp);
  value(Info_ATTACK, "{0}", &TBL::STATSDATA::AttackDamage);
  value(Info_DEFFENCE, "{0}", &TBL::STATSDATA::Armor);
  value(Info_ATTACK_SPEED, "{0:0.0#}s", &TBL::STATSDATA::AttackSpeed);
  value(Info_SKILL_DEFFENCE, "{0}", &TBL::STATSDATA::SkillArmor);
  value(Info_ATTACK_RANGE, TBL::Text("Popup_CardInfo_Range", "{0}칸").c_str(), &TBL::STATSDATA::Range);
  value(Info_CRITICAL_CHANCE, "+{0}%", &TBL::STATSDATA::CriticalStrikeChance);
  Info_CRITICAL->text = now ? engine::Format("+{0}%", now->CriticalDamage * 100) : "...";
  if (now) Info_MOVE_SPEED->text = TBL::Text(SpeedKey(now->MoveSpeed));

  const auto next = now ? TBL::STATSDATA_TABLE::FindById(NextStatsID) : nullptr;
  const auto gain = [&](const Ref<Label>& label, const char* format, auto member) {
    const auto more = next ? (*next).*member - (*now).*member : 0;
    label->text = more != 0 ? engine::Format(format, more) : "";
  };
  gain(Info_NextHP, "+{0}", &TBL::STATSDATA::MaxHP);
  gain(Info_NextATTACK, "+{0}", &TBL::STATSDATA::AttackDamage);
  gain(Info_NextDEFFENCE, "+{0}", &TBL::STATSDATA::Armor);
  gain(Info_NextATTACK_SPEED, "+{0:0.0#}s", &TBL::STATSDATA::AttackSpeed);
}

void NewCardInfoPopup::ShowBonuses(const List<int>& ids) {
  static constexpr float RowHeight = 85, Margin = 15;  // two bonuses share a row
  const size_t rows = (ids.size() + 1) / 2;
  SkillInfoBG->sizeDelta = Vector2{SkillInfoBG->sizeDelta->x, static_cast<float>(rows) * RowHeight + Margin};
  for (size_t i = 0; i < skillStatusIcon.size(); ++i) {
    const CardInfoStatusIcon& line = skillStatusIcon[i];
    line.obj->SetActive(i < ids.size());
    const auto bonus = i < ids.size() ? TBL::PLUSSTATSDATA_TABLE::FindById(ids[i]) : nullptr;
    if (!bonus) continue;
    line.Name->text = TBL::Text(bonus->CardSkillName);
    line.Value->text = bonus->ApplyText;
    line.NextValue->text = bonus->ApplyNext == "0" ? "" : engine::Format("+{0}", bonus->ApplyNext);
    line.icon->sprite = bonus->IconPath;
  }
}

// ---- other actions ----

void NewCardInfoPopup::SetVideoPause(bool Pause) {
  if (Pause && Video->playing())
    Video->Pause();
  else if (!Pause && Video->paused())
    Video->Play();
  NeedVideoPause = Pause;
}

void NewCardInfoPopup::OnClickUse() {
  if (const auto deck = UI().lobbyDeckInfo) deck->OnClickUseCard(CurlobbyCard);
  OnClickClose();
}

void NewCardInfoPopup::OnClickPreferCard() { NetworkVeltrane::SendUserPreferCardID(CurlobbyCard->CardData->CardID); }

void NewCardInfoPopup::OnClickClose() {
  StopRoutines();
  cover->SetObjectActive(true);
  UIPopupBase::OnClick_Close();
}
