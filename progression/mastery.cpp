#include "progression/mastery.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "lobby/collection_packets.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/panel_holder.h"
#include "progression/mastery_popups.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/filled_fraction.h"
#include "ui/item_icon.h"
#include "ui/ui_button_sound.h"
#include "ui/ui_manager.h"

COMPONENT(MasteryDeckToggle, Component) { FIELDS(ToggleOnObject, LockObject) }
COMPONENT(MasteryIcon, Component) {
  FIELDS(MasteryID, OFF_Obj, ON_Obj, OFF_BG, ON_BG, MasteryLevel, MasteryName)
  OPTIONAL(MasterIconBtn, ActiveEffect)
}
COMPONENT(Mastery, PageUI) {
  FIELDS(MasteryIconList, DeckListIcon, DeckToggleList, MasteryPoint, Level, Exp, MasteryDeckNmaeText, ExpGauge,
      ResetBtn, CloseBtn)
  CALLS(OnClickMasteryIndex, OnClickMasteryDeckNameChange, OnClickLockMasterDeck)
}

using engine::Format;

// ---- the icon of a mastery ----

void MasteryIcon::OnCreated() {
  data = TBL::MASTERYDATA_TABLE::FindById(MasteryID);
  ON_Obj->SetActive(false);
}

void MasteryIcon::OnShown() {
  if (ActiveEffect && masteryInfoData) ActiveEffect->SetActive(masteryInfoData->IsLevelUp);
}

void MasteryIcon::SetIcon(Shared<MasteryInfoData> info) {
  masteryInfoData = info;
  if (MasterIconBtn) ReplaceClickAction(*MasterIconBtn, {this, [this] { OnClickIcon(); }});
  const bool is_learned = info->level > 0;
  MasteryName->text = TBL::Text(data->MasteryName);
  MasteryLevel->text =
      Format(is_learned ? "<color=#4eff00>{0}</color>/{1}" : "{0}/{1}", info->level, data->MasteryMaxLevel);
  OFF_Obj->SetActive(!is_learned);
  ON_Obj->SetActive(is_learned);
  if (std::exchange(info->IsLevelUp, false)) PlayLevelUpEffect();
}

void MasteryIcon::PlayLevelUpEffect() const {
  constexpr int LevelUpSound = 100027;
  if (ActiveEffect) {
    ActiveEffect->SetActive(false);  // hiding and showing the effect restarts it
    ActiveEffect->SetActive(true);
  }
  Sounds().PlaySound(LevelUpSound);
}

void MasteryIcon::OnClickIcon() { MasteryLevelUpPopup::ShowMasteryLevelUpPopup(this); }

// ---- the page ----

void Mastery::OnStart() {
  CloseBtn->Clicked.Add({this, [this] { OnClickLobby(); }});
  ResetBtn->Clicked.Add({this, [this] { OnClickReset(); }});
  User().AmountsChanged.Add({this, [this] {
    if (shown()) Refresh();
  }});
}

void Mastery::OnShown() {
  PageUI::OnShown();
  ShowDeck();
}

void Mastery::ShowDeck() {
  const auto& cards = User().GetCurDeckCardList();
  for (size_t i = 0; i < std::min(cards.size(), DeckListIcon.size()); ++i) {
    DeckListIcon[i]->SetObjectActive(bool(cards[i]));
    if (!cards[i]) continue;
    DeckListIcon[i]->SetIcon(cards[i]->CardID, 0, SpriteAlignment::TopLeft, SpriteAlignment::BottomLeft,
        /*shows_placeholder=*/false, /*is_battle_result_reward=*/false);
    DeckListIcon[i]->CountText->SetObjectActive(false);
    DeckListIcon[i]->TooltipOn = false;
  }
}

void Mastery::Refresh() {
  ShowLevel();
  MasteryPoint->text = engine::ToText(User().CurMasteryPoint());
  ShowPresets();
  for (const Ref<MasteryIcon>& icon : MasteryIconList)
    if (const auto mastery = User().GetUserMasteryInfo(icon->MasteryID)) icon->SetIcon(mastery);
  RefreshMasteryDeckName();
  ResetBtn->SetObjectActive(User().IsEnableUserMasteryReset());
}

void Mastery::ShowLevel() {
  const auto level = TBL::NOLLOLEVELDATA_TABLE::FindById(User().m_level);
  if (!level) return;
  Level->text = Format("LV{0}", User().m_level);
  ShowFraction(*ExpGauge, *Exp, TBL::ExpInLevel(*level, User().m_iEXP), level->Exp);
}

// Shows a button for each preset of masteries. The last preset is locked for players without a season pass.
void Mastery::ShowPresets() {
  const int count = User().GetUserMasteryDeckCount();
  for (int i = 0; i < static_cast<int>(DeckToggleList.size()); ++i) {
    SceneObject& toggle_object = *DeckToggleList[i];
    toggle_object.SetActive(i < count);
    const Ref<MasteryDeckToggle> toggle = toggle_object.Get<MasteryDeckToggle>();
    if (i >= count || !toggle) continue;
    toggle->SetToggleOn(i == User().CurMasteryIndex);
    const bool is_last = i == count - 1;
    if (!is_last) continue;
    toggle->SetLock(!User().m_bSeasonPass);
    if (const Ref button = toggle_object.Get<Button>()) button->interactable = User().m_bSeasonPass;
  }
}

void Mastery::RefreshMasteryDeckName() { MasteryDeckNmaeText->text = User().GetCurUserMasteryDeckName(); }

void Mastery::OnClickMasteryIndex(int index) {
  if (index == User().CurMasteryIndex) return;
  NetworkVeltrane::SendMasteryChangeIndex(index);
  User().CurMasteryIndex = index;
  Refresh();
}

void Mastery::OnClickMasteryDeckNameChange() { UI().ShowDeckNameChangePopup(DeckType::Mastery); }

void Mastery::OnClickLockMasterDeck() {
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
      UserItemType::SeasonPassTicket, /*mentions_shortage=*/true, nullptr);
}

void Mastery::OnClickReset() {
  const VeltraneApp& app = VeltraneApp::Instance();
  MasteryResetPopup::ShowMasteryResetPopup(app.GetGameConstantDataIntValue("MasteryRefreshCostID"),
      app.GetGameConstantDataIntValue("MasteryRefreshCostCount"));
}

void Mastery::OnClickClose(Action<> callback) {
  const Action<> while_covered{this, [this] {
    object().Get<Canvas>()->touchable = true;  // a tutorial may have set this to false
    RefreshDot(RedDotContentsType::DeckPage);
  }};
  LeaveForLobby(Transition::BehindBlack, while_covered, callback);
}
