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

static constexpr int MaxStars = 5;
static constexpr int LastStatsLevel = 15;  // the highest level in the table STATSDATA

Ref<NewCardInfoPopup> NewCardInfoPopup::ShowCardInfoPopup(Ref<LobbyCard> lobby_card, Action<>) {
  return OpenWindow<NewCardInfoPopup>("NewCardInfoPopup", lobby_card);
}

void NewCardInfoPopup::OnCreated() {
  UIPopupBase::OnCreated();
  for (engine::Event<>* changed : {&User().AmountsChanged, &User().CollectionChanged})
    changed->Add({this, [this] {
      if (shown() && CurlobbyCard) Refresh(/*restarts_video=*/false);
    }});
  if (const Ref list = Skill->Find("SkillList"))
    for (SceneObject* item : list->children())
      skillStatusIcon.push_back({item->Find("icon")->Get<Picture>(), item->Find("name")->Get<Label>(),
          item->Find("value")->Get<Label>(), item->Find("nextValue")->Get<Label>(), item});
  Video->Prepared.Add({this, [this] {
    CoroutineEx::StartNextUpdateCallback(*this, {this, [this] {
      if (NeedVideoPause) Video->Pause();
      cover->SetObjectActive(false);
    }});
  }});
}

void NewCardInfoPopup::SetPopup(Ref<LobbyCard> lobby_card) {
  FitScreen();
  CurlobbyCard = lobby_card;
  NeedVideoPause = false;
  star = 1;
  ReplaceClickAction(*UseBtn, {this, [this] { OnClickUse(); }});
  Refresh(/*restarts_video=*/true);
}

// ---- the card ----

void NewCardInfoPopup::Refresh(bool restarts_video) {
  ShowLevelupGoldInfo = true;
  LevelupRewardPoint = LevelupGoldCost = 0;
  LevelupOnBtnUpdateTime = 0;
  const CardDataInfo& card_data = *CurlobbyCard->CardData;
  if (const auto row = TBL::CARDDATA_TABLE::FindById(card_data.CardID)) {
    CharacterName->text = TBL::Text(row->CardName);
    const bool can_be_portrait = card_data.CardType == E_CARDTYPE::Character && !CurlobbyCard->IsNonHaveCard;
    const bool is_portrait = User().PreferCardID == card_data.CardID;
    RepresentOn->SetObjectActive(can_be_portrait && is_portrait);
    RepresentOff->SetObjectActive(can_be_portrait && !is_portrait);
    if (restarts_video) StartVideo(row->VideoPath);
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
  if (file.empty()) return;  // the card has no video, so the cover stays visible
  const VeltraneApp& app = VeltraneApp::Instance();
  Video->address = app.veltrane_service_config_url + "/" + VeltraneApp::GetRuntimePlatformName_ToLower() + "/" +
                   engine::ToLower(file);
  Video->volume = static_cast<float>(User().UserGameOptionInfo.Game_EffectSoundVolume) * 0.01f;
  Video->Prepare();
}

void NewCardInfoPopup::ShowPictures() {
  const CardDataInfo& card_data = *CurlobbyCard->CardData;
  const bool is_character = card_data.CardType == E_CARDTYPE::Character;
  CardGradeIcon->sprite = card_data.RatingIcon_Path();
  Card_GradeBG->sprite = card_data.RatingBG_Path();
  Card_Image->sprite = coverCard->sprite = TBL::CardPicture(card_data.CardID, TBL::CardPictureKind::Deck);
  if (const auto frame = TBL::CARDRATINGFRAMEDATA_TABLE::FindById(card_data.CardRating)) {
    Card_Frame->sprite = frame->CardRatingFrame;
    Card_RatingFrame->sprite = is_character ? frame->RatingTypeFrame : frame->SupportRatingTypeFrame;
  }
  Card_ClassType->SetCardClassIcon(
      card_data.CardClassType, SpriteAlignment::BottomCenter, SpriteAlignment::TopCenter, /*shows_placeholder=*/false);
}

void NewCardInfoPopup::ShowProgress() {
  const CardDataInfo& card_data = *CurlobbyCard->CardData;
  LevelText->text = engine::Format("LV {0}", card_data.Level);
  GaugeCount->text = engine::Format("{0}/{1}", card_data.NowCardCount, card_data.NextCardLevelCount);
  const float progress = card_data.NowCardCount != 0 ? card_data.Progress() : 0;
  Gauge->SetQuietly(progress);
  MAXGauge->SetActive(false);
  if (CurlobbyCard->IsNonHaveCard) {
    if (card_data.NowCardCount == 0) GaugeCount->text = TBL::Text("Popup_CardInfo_NotOwned");
    LevelupOnBtn->SetObjectActive(false);
    LevelupOffBtn->SetObjectActive(false);
    return;
  }
  const auto upgrade =
      card_data.Level < VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel")
          ? TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(card_data.CardRating, card_data.Level))
          : nullptr;
  if (!upgrade) {
    GaugeCount->text = "";
    MAXGauge->SetActive(true);
    RefreshLevelupButton(/*can_level_up=*/false, "MAX");
    return;
  }
  const auto currency = TBL::ITEMDATA_TABLE::FindById(upgrade->ItemID);
  const bool can_level_up =
      currency && User().NeedCostItemCount(currency->ItemType, upgrade->UpgradeCost) && progress >= 1;
  if (can_level_up) {
    LevelupGoldCost = upgrade->UpgradeCost;
    LevelupRewardPoint = upgrade->Exp;
  }
  RefreshLevelupButton(can_level_up, engine::ToText(upgrade->UpgradeCost));
  if (can_level_up) RefreshLevelupOnButton(/*shows_price=*/true, LevelupGoldCost);
}

// ---- levelling up ----

void NewCardInfoPopup::RefreshLevelupButton(bool can_level_up, const std::string& off_text) {
  LevelupOnBtn->SetObjectActive(can_level_up);
  LevelupOffBtn->SetObjectActive(!can_level_up);
  if (!can_level_up)
    LevelupOffValueText->text = off_text;
  else if (const auto level = TBL::NOLLOLEVELDATA_TABLE::FindById(User().m_level))
    LevelupRewardIcon->sprite = level->ImagePath;
}

void NewCardInfoPopup::RefreshLevelupOnButton(bool shows_price, int value) {
  LevelupOnText->text = shows_price ? TBL::Text("Popup_CardInfo_LVUp") : TBL::Text("Popup_CardInfo_AccountExp");
  LevelupGoldIcon->SetObjectActive(shows_price);
  LevelupRewardIcon->SetObjectActive(!shows_price);
  LevelupOnValueText->text =
      engine::Format(shows_price ? "<color=#ffffff>{0}</color>" : "<color=#ffe400>+{0}</color>", value);
}

// Every second, LevelupOnBtn switches between the price of the level-up and the experience that the player gets for it.
void NewCardInfoPopup::OnFixedStep() {
  static constexpr float SwitchInterval = 1;  // seconds
  if (!LevelupOnBtn->object().Shown()) return;
  LevelupOnBtnUpdateTime += engine::Clock::delta;
  if (LevelupOnBtnUpdateTime < SwitchInterval) return;
  LevelupOnBtnUpdateTime = 0;
  ShowLevelupGoldInfo = !ShowLevelupGoldInfo;
  RefreshLevelupOnButton(ShowLevelupGoldInfo, ShowLevelupGoldInfo ? LevelupGoldCost : LevelupRewardPoint);
}

void NewCardInfoPopup::OnClickCardUpgrade() { NetworkVeltrane::SendCardUpgrade(CurlobbyCard->CardData->CardID); }

// ---- stats ----

void NewCardInfoPopup::ShowStats() {
  const CardDataInfo& card_data = *CurlobbyCard->CardData;
  const int stats_id = TBL::StatsKey(card_data.CardID, star, card_data.Level);
  SetInfoData(card_data.CardID, stats_id, card_data.Level < LastStatsLevel ? stats_id + 1 : 0, star);
}

void NewCardInfoPopup::OnClickStarUP() {
  star = star % MaxStars + 1;
  ShowStats();
}

static const char* SpeedTextKey(float seconds_per_cell) {
  if (seconds_per_cell <= 0.3f) return "MoveSpeed_Fast";
  return seconds_per_cell <= 0.5f ? "MoveSpeed_Normal" : "MoveSpeed_Slow";
}

void NewCardInfoPopup::SetInfoData(int card_id, int current_stats_id, int next_stats_id, int star_count) {
  Battle_Dec->text = UIManager::GetCardSkillDescription(card_id, current_stats_id);
  AllStars->SetActive(star_count == MaxStars);
  Star->SetActive(star_count != MaxStars);
  for (size_t i = 0; i < Stars.size(); ++i) Stars[i]->SetObjectActive(static_cast<int>(i) < star_count);

  const auto stats = TBL::STATSDATA_TABLE::FindById(current_stats_id);
  const bool is_character = CurlobbyCard->CardData->CardType == E_CARDTYPE::Character;
  Info->SetActive(is_character);
  Skill->SetActive(stats && !stats->List.empty());
  ShowBonuses(stats ? stats->List : List<int>());
  if (!is_character) return;

  const auto show_value = [&](const Ref<Label>& label, const char* format, auto... members) {
    label->text = stats ? engine::Format(format, (*stats).*members...) : "...";
  };
  show_value(Info_HP, "{0}", &TBL::STATSDATA::MaxHP);
  show_value(Info_SP, "{0}/{1}", &TBL::STATSDATA::StartSp, &TBL::STATSDATA::MaxSp);
  show_value(Info_ATTACK, "{0}", &TBL::STATSDATA::AttackDamage);
  show_value(Info_DEFFENCE, "{0}", &TBL::STATSDATA::Armor);
  show_value(Info_ATTACK_SPEED, "{0:0.0#}s", &TBL::STATSDATA::AttackSpeed);
  show_value(Info_SKILL_DEFFENCE, "{0}", &TBL::STATSDATA::SkillArmor);
  show_value(Info_ATTACK_RANGE, TBL::Text("Popup_CardInfo_Range").c_str(), &TBL::STATSDATA::Range);
  show_value(Info_CRITICAL_CHANCE, "+{0}%", &TBL::STATSDATA::CriticalStrikeChance);
  Info_CRITICAL->text = stats ? engine::Format("+{0}%", stats->CriticalDamage * 100) : "...";
  if (stats) Info_MOVE_SPEED->text = TBL::Text(SpeedTextKey(stats->MoveSpeed));

  const auto next_stats = stats ? TBL::STATSDATA_TABLE::FindById(next_stats_id) : nullptr;
  const auto show_increase = [&](const Ref<Label>& label, const char* format, auto member) {
    const auto increase = next_stats ? (*next_stats).*member - (*stats).*member : 0;
    label->text = increase != 0 ? engine::Format(format, increase) : "";
  };
  show_increase(Info_NextHP, "+{0}", &TBL::STATSDATA::MaxHP);
  show_increase(Info_NextATTACK, "+{0}", &TBL::STATSDATA::AttackDamage);
  show_increase(Info_NextDEFFENCE, "+{0}", &TBL::STATSDATA::Armor);
  show_increase(Info_NextATTACK_SPEED, "+{0:0.0#}s", &TBL::STATSDATA::AttackSpeed);
}

void NewCardInfoPopup::ShowBonuses(const List<int>& bonus_ids) {
  static constexpr float RowHeight = 85, Margin = 15;
  const size_t row_count = (bonus_ids.size() + 1) / 2;  // each row has two bonuses
  SkillInfoBG->sizeDelta = Vector2{SkillInfoBG->sizeDelta->x, static_cast<float>(row_count) * RowHeight + Margin};
  for (size_t i = 0; i < skillStatusIcon.size(); ++i) {
    const CardInfoStatusIcon& item = skillStatusIcon[i];
    item.obj->SetActive(i < bonus_ids.size());
    const auto bonus = i < bonus_ids.size() ? TBL::PLUSSTATSDATA_TABLE::FindById(bonus_ids[i]) : nullptr;
    if (!bonus) continue;
    item.Name->text = TBL::Text(bonus->CardSkillName);
    item.Value->text = bonus->ApplyText;
    item.NextValue->text = bonus->ApplyNext == "0" ? "" : engine::Format("+{0}", bonus->ApplyNext);
    item.icon->sprite = bonus->IconPath;
  }
}

// ---- other actions ----

void NewCardInfoPopup::SetVideoPause(bool is_paused) {
  if (is_paused && Video->playing())
    Video->Pause();
  else if (!is_paused && Video->paused())
    Video->Play();
  NeedVideoPause = is_paused;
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
