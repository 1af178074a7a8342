#include "progression/mastery_popups.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "lobby/collection_packets.h"
#include "net/network_manager.h"
#include "progression/mastery.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/progress_tables.h"
#include "ui/window_opener.h"

COMPONENT(MasteryLevelUpPopup, UIPopupBase) {
  FIELDS(IconImage, Name, Dec, NowLevelObj, NextLevelObj, NowLevel, NextLevel, NowLevelDec, NextLevelDec, NextLevelCost,
      Point, useBtn)
  CALLS(OnClickLevelUP, OnClickClose)
}
COMPONENT(MasteryResetPopup, UIPopupBase) {
  FIELDS(GoodsImage, GoodsBtnText)
  CALLS(OnClickReset, OnClickClose)
}

using engine::Format;

// ---- level up ----

Ref<MasteryLevelUpPopup> MasteryLevelUpPopup::ShowMasteryLevelUpPopup(Ref<MasteryIcon> icon) {
  return OpenWindow<MasteryLevelUpPopup>("MasteryLevelUpPopup", icon);
}

Ref<MasteryLevelUpPopup> MasteryLevelUpPopup::GetPopup() {
  return GetWindow<MasteryLevelUpPopup>("MasteryLevelUpPopup");
}

void MasteryLevelUpPopup::SetPopup(Ref<MasteryIcon> icon) {
  curIcon = icon;
  const TBL::MASTERYDATA& mastery = *icon->data;
  const int level = icon->masteryInfoData->level, points = User().CurMasteryPoint();
  const auto row_of = [&](int row_level) {
    return TBL::MASTERYDETAILDATA_TABLE::FindById(TBL::MasteryKey(mastery.ID, row_level));
  };
  const auto current = level > 0 ? row_of(level) : nullptr;
  const auto next = level < mastery.MasteryMaxLevel ? row_of(level + 1) : nullptr;

  IconImage->sprite = (level > 0 ? icon->ON_BG : icon->OFF_BG)->sprite;
  Name->text = TBL::Text(mastery.MasteryName);
  Dec->text = TBL::Text(mastery.MasteryDesc_1);
  NowLevelObj->SetActive(bool(current));
  NextLevelObj->SetActive(bool(next));
  const std::string effect = TBL::Text(mastery.MasteryInfo);
  const auto amount = [&](float value) { return TBL::EffectOf(mastery.MasteryType, value).Text(); };
  if (current) {
    NowLevel->text = Format("{0} : {1}", TBL::Text("Mastery_Level"), level);
    NowLevelDec->text = Format(effect, Format("<color=#FFC600>{0}</color>", amount(current->ApplyValue)));
  }
  if (next) {
    NextLevel->text =
        Format(current ? "{0} : <color=#B4EF00>{1}</color>" : "{0} : {1}", TBL::Text("Mastery_NextLevel"), level + 1);
    NextLevelDec->text = Format(effect,
        Format(current ? "<color=#FFC600>{0}</color> <color=#B4EF00>(+{1})</color>" : "<color=#FFC600>{0}</color>",
            amount(next->ApplyValue), amount(next->ApplyAddValue)));
    NextLevelCost->text = Format(TBL::Text("Mastery_Cost", "소울 에너지 {0} 필요"), next->MasteryPoint);
  }
  useBtn->interactable =
      Network().IsGateOpen<NetworkVeltrane::C2S_User_Mastery_LevelUP>();  // closed: a level-up is pending
  useBtn->SetObjectActive(next && points >= next->MasteryPoint);
  Point->text = Format(points ? "{0} <color=#B4EF00>{1}</color>" : "{0}  <color=#FF0000>{1}</color>",
      TBL::Text("Mastery_SoulEnergy"), points);
}

void MasteryLevelUpPopup::OnClickLevelUP() {
  NetworkVeltrane::SendMasterLevelUp(User().CurMasteryIndex, curIcon->data->ID);
  useBtn->interactable = false;
  OnClickClose();
}

// ---- reset ----

Ref<MasteryResetPopup> MasteryResetPopup::ShowMasteryResetPopup(int costID, int costCount) {
  return OpenWindow<MasteryResetPopup>("MasteryResetPopup", costID, costCount);
}

void MasteryResetPopup::SetPopup(int costID, int costCount) {
  cost = costCount;
  data = cost > 0 ? TBL::ITEMDATA_TABLE::FindById(costID) : nullptr;
  GoodsImage->SetObjectActive(bool(data));
  GoodsBtnText->text = data ? Format("{0} {1}", cost, TBL::Text("Button_Use")) : TBL::Text("Button_Ok");
  if (data) GoodsImage->sprite = data->ImagePath;
}

void MasteryResetPopup::OnClickReset() {
  if (data && !User().NeedCostItemCount(data->ItemType, cost)) {
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(data->ItemType, false, {this, [this] { OnClickClose(); }});
    return;
  }
  NetworkVeltrane::SendMasteryRefresh();
  OnClickClose();
}
