#include "progression/season_pass_ui.h"

#include "account/season_pass_reward_info.h"
#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "progression/season_packets.h"
#include "progression/season_pass_item.h"
#include "progression/season_pass_unlock_popups.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"
#include "ui/filled_fraction.h"
#include "ui/item_icon.h"
#include "ui/scrolling.h"
#include "ui/ui_manager.h"

using TBL::SEASONPASSDATA_TABLE, TBL::Text;

COMPONENT(SeasonPassUI, PageUI) {
  FIELDS(Contens, pivot, scrollrect, SeasonPassIcon, GaugeImage, GaugeText, UnLockBtn)
  FIELDS(SeasonPassGoldBoxGaugeCover, CheckBuySeasonPass, MarkObj, MarkImage, MarkText, SeasonPassImage, SeasonText,
      SeasonName, SeasonTime)
  CALLS(OnClickSeasonPass, OnClickUnLockNextTier, OnClickMark, DragPage)
}

// ---- filling the page ----

void SeasonPassUI::OnCreated() {
  User().AmountsChanged.Add({this, [this] {
    if (shown()) Refresh();
  }});
}

void SeasonPassUI::SetSesonPass() {
  ShowSeason();
  if (itemList.empty()) MakeTiers();
  for (const auto& item : itemList) item->isReceiveFree = item->isReceive = false;
  Refresh();
  StartRoutine(FirstPage());
}

void SeasonPassUI::ShowSeason() {
  if (const auto season = TBL::SEASONDATA_TABLE::FindById(User().CurSeasonID)) {
    SeasonPassImage->sprite = season->ImagePath;
    SeasonText->text = Text(season->TitleText);
    SeasonName->text = Text(season->NumberText);
  }
  Countdown::ShowSeasonTimeLeft(*SeasonTime);
}

void SeasonPassUI::MakeTiers() {
  for (const auto& row : SEASONPASSDATA_TABLE::RowsRef()) {
    itemList.push_back(PrefabConstData::Make("SeasonPassItem", *Contens)->Get<SeasonPassItem>());
    itemList.back()->SetSeasonPassItem(row);
  }
  goldBoxItem = PrefabConstData::Make("SeasonPassItemEnd", *Contens)->Get<SeasonPassItemGoldBox>();
}

Routine SeasonPassUI::FirstPage() {
  co_await NextFrame{};  // objects that were just created only get their positions in the next frame
  scrollrect->StopMoving();
  // `pivot` marks the current tier. If the player has completed all tiers, `pivot` is hidden, and the list scrolls to
  // the gold box at its end.
  scrollrect->SetVerticalPosition(pivot->active() ? CenteredScrollPosition(*scrollrect, *pivot) : 0);
  DragPage();
}

// ---- the tiers ----

Ref<SeasonPassItem> SeasonPassUI::Tier(int number) const {
  return number >= 0 && number < std::ssize(itemList) ? itemList[number] : nullptr;
}

void SeasonPassUI::Refresh() {
  for (int tier = 0; const auto& item : itemList) {
    if (const auto taken = User().GetSeasonPassRewardInfo(tier)) {
      item->isReceiveFree = taken->m_bReceivedFreeReward;
      item->isReceive = taken->m_bReceivedChargeReward;
    }
    item->isOn = User().m_curSeasonPassTier >= tier;
    item->isTicketOn = User().m_bSeasonPass;
    item->Refresh();
    ++tier;
  }
  SetNowTier();
  ShowProgress();
  UpdateNextTierOffer();
  CheckBuySeasonPass->SetActive(User().m_bSeasonPass);
  SetMark();
  goldBoxItem->SetGoldBox();
}

void SeasonPassUI::SetNowTier() {
  const int tier = User().m_curSeasonPassTier;
  const auto item = tier <= LastTier ? Tier(tier) : nullptr;
  pivot->SetActive(bool(item));
  if (!item) return;
  pivot->SetParent(item->object());
  pivot->position = Vector3();
}

// Between two seasons, CurSeasonID is 0, and tiers can't be bought: they would be lost when the new season begins.
static bool CanBuyTier() { return User().CurSeasonID > 0 && User().m_curSeasonPassTier <= SeasonPassUI::LastTier; }

void SeasonPassUI::ShowProgress() {
  const auto tier = SEASONPASSDATA_TABLE::FindById(User().m_curSeasonPassTier);
  if (tier) SeasonPassIcon->sprite = tier->NextSeasonPassIcon;
  ShowFraction(*GaugeImage, *GaugeText, User().m_iRoyalPass, tier ? tier->SeasonPassPoint : 0);
  SeasonPassGoldBoxGaugeCover->SetActive(User().m_curSeasonPassGoldPoint > 0 || User().m_curSeasonPassTier > LastTier);
}

void SeasonPassUI::UpdateNextTierOffer() {
  UnLockBtn->interactable = CanBuyTier();
  const auto tier = SEASONPASSDATA_TABLE::FindById(User().m_curSeasonPassTier);
  // Closes a confirmation with an old price: the player may have reached the next tier while it was open.
  const auto confirmation = SeasonPassUnLockPopup::GetPopup();
  if (confirmation && confirmation->shown() && confirmation->cost != (tier ? tier->SeasonPassOpenCash : 0))
    confirmation->OnClickClose();
}

void SeasonPassUI::OnClickUnLockNextTier() {
  const auto tier = SEASONPASSDATA_TABLE::FindById(User().m_curSeasonPassTier);
  if (tier && CanBuyTier() && Network().CanBeginRequest<NetworkVeltrane::C2S_User_SeasonPass_Unlock>())
    SeasonPassUnLockPopup::ShowSeasonPassUnLockPopup(tier->SeasonPassOpenCash);
}

void SeasonPassUI::OnClickSeasonPass() {
  if (User().m_bSeasonPass) return;
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
      UserItemType::SeasonPassTicket, /*mentions_shortage=*/true, nullptr);
}

// ---- the banner that announces a special reward further down ----

void SeasonPassUI::SetMark() {
  MarkItems.clear();
  for (const auto& item : itemList)
    if (item->data->RewardCheck == 1 && !item->isReceive) MarkItems.push_back(item);
  DragPage();
}

void SeasonPassUI::DragPage() {
  const engine::Rect view = engine::AreaOf(scrollrect->object());
  const auto below = std::ranges::find_if(MarkItems, [&](const auto& item) {
    return engine::LocalPoint(scrollrect->object(), engine::WorldPosition(item->object())).y < view.y;
  });
  const bool has_mark = below != MarkItems.end();
  MarkIndex = has_mark ? static_cast<int>(below - MarkItems.begin()) : -1;
  MarkObj->SetObjectActive(has_mark);
  if (!has_mark) return;
  MarkImage->sprite = *(*below)->PassItemImage->sprite;
  MarkText->text = (*below)->dataText;
}

void SeasonPassUI::OnClickMark() {
  if (MarkIndex < 0) return;
  scrollrect->StopMoving();
  scrollrect->SetVerticalPosition(CenteredScrollPosition(*scrollrect, MarkItems[MarkIndex]->object()));
}

// ---- the positions from which taken rewards fly to the player's totals ----

Vector3 SeasonPassUI::GetRewardEffectPos(int number, bool is_pass_reward) const {
  const auto item = Tier(number);
  if (!item) return Vector3();
  // If the pass reward is already marked as taken, the new reward must be the free one, whatever `is_pass_reward` says.
  return engine::WorldPosition((is_pass_reward && !item->isReceive ? item->passItem : item->freeItem)->object());
}

Vector3 SeasonPassUI::GetGoldRewardEffectPos() const {
  return goldBoxItem ? goldBoxItem->GetGoldBoxPos() : engine::WorldPosition(object());
}

// ---- closing ----

void SeasonPassUI::OnClickClose(Action<> callback) {
  const Action<> on_leaving{this, [] {
    if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder) lobby->curIndex = PanelHolder::Home;
  }};
  LeaveForLobby(Transition::AtOnce, on_leaving, callback);
}
