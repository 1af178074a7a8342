#include "progression/season_pass_item.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "progression/season_packets.h"
#include "progression/season_pass_ui.h"
#include "protocol/quest_generated.h"
#include "protocol/rules.h"
#include "tables/item_tables.h"
#include "tables/text_tables.h"
#include "ui/filled_fraction.h"
#include "ui/item_icon.h"

COMPONENT(SeasonPassItem, Component) {
  FIELDS(seasonPassIcon, PassItemImage, passItem, freeItem, LockIcon, ReceiveComplete, ReceiveObj)
  FIELDS(FreeReceiveComplete, FreeReceiveObj)
  CALLS(OnClickFreeReward, OnClickReward)
}
COMPONENT(SeasonPassItemGoldBox, Component) {
  FIELDS(Notice, GoldBox, Gauge, GoldBoxImage, ReceivedGold, ReceiveGold, ReceiveBtn)
  CALLS(OnClickReceiveGoldBox)
}

void SeasonPassItem::SetSeasonPassItem(Shared<const TBL::SEASONPASSDATA> info_data) {
  data = info_data;
  const auto set_icon = [](ItemIcon& icon, int item, int count) {
    icon.SetIcon(item, count, SpriteAlignment::TopLeft, SpriteAlignment::BottomLeft, /*shows_placeholder=*/false,
        /*is_battle_result_reward=*/false);
  };
  set_icon(*passItem, data->BuyRewardID, data->BuyRewardAmount);
  set_icon(*freeItem, data->FreeRewardID, data->FreeRewardAmount);
  seasonPassIcon->sprite = data->SeasonPassIcon;
  const bool is_special = data->RewardCheck == 1;
  const auto item = is_special ? TBL::ITEMDATA_TABLE::FindById(data->BuyRewardID) : nullptr;
  dataText = item ? TBL::Text(item->Name) : "";
}

void SeasonPassItem::Refresh() {
  const bool is_open = isOn && isTicketOn;
  LockIcon->SetObjectActive(!is_open);
  ReceiveComplete->SetActive(is_open && isReceive);
  ReceiveObj->SetActive(is_open && !isReceive);
  FreeReceiveComplete->SetActive(isOn && isReceiveFree);
  FreeReceiveObj->SetActive(isOn && !isReceiveFree);
}

void SeasonPassItem::Claim(const SceneObject& ready_mark, ItemIcon& icon, bool paid) {
  if (!ready_mark.active()) {
    icon.OnClick();
    return;
  }
  NetworkVeltrane::SendSeasonPassGet(data->SeasonPassTier, !paid, paid);
}

// ---- the gold box ----

void SeasonPassItemGoldBox::SetGoldBox() {
  const bool is_open = User().m_curSeasonPassTier > SeasonPassUI::LastTier;
  Notice->SetActive(!is_open);
  GoldBox->SetActive(is_open);
  ShowFraction(*Gauge, *ReceivedGold, User().m_curSeasonPassReceiveGold, MaxSeasonGold);
  const int gold = GoldInSeasonBox(User().m_curSeasonPassGoldPoint, User().m_curSeasonPassReceiveGold);
  ReceiveGold->text = engine::ToText(gold);
  ReceiveBtn->interactable = gold > 0;
}

Vector3 SeasonPassItemGoldBox::GetGoldBoxPos() const { return engine::WorldPosition(GoldBoxImage->object()); }

void SeasonPassItemGoldBox::OnClickReceiveGoldBox() { NetworkVeltrane::SendSeasonPassGetGold(); }
