// The functions of UserInfoManager that add items to the account or remove items from it.
#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/mastery_info_data.h"
#include "account/reward_card_info.h"
#include "account/user_info_manager.h"
#include "account/user_item_info.h"
#include "core/date_time.h"
#include "engine/clamped_int.h"
#include "tables/card_tables.h"
#include "tables/progress_tables.h"

using TBL::ITEMDATA_TABLE;

namespace {

int* AmountOf(UserInfoManager& user, UserItemType type) {
  switch (type) {
    case UserItemType::Gold: return &user.m_iGold;
    case UserItemType::Cash: return &user.m_iJewel;
    case UserItemType::ChargedCash: return &user.m_iChargedJewel;
    case UserItemType::QuestPoint: return &user.m_iQuestPoint;
    case UserItemType::HonorPoint: return &user.m_iHonorPoint;
    case UserItemType::RoyalPassPoint: return &user.m_iRoyalPass;
    case UserItemType::MasteryPoint: return &user.m_iMasteryPoint;
    case UserItemType::Exp: return &user.m_iEXP;
    case UserItemType::Trophy: return &user.m_iTrophy;
    default: return nullptr;
  }
}

void ReportCurrency(const std::string& name, std::int64_t change) {
  if (change < 0) AnalyticsEventManager::Instance().SendAE_SpendVirtualCurrency(name, -change);
  if (change > 0) AnalyticsEventManager::Instance().SendAE_EarnVirtualCurrency(name, change);
}

void ReportTrophies(int trophies) {
  AppsFlyerManager& attribution = AppsFlyerManager::Instance();
  if (trophies >= 100)
    attribution.SendAFEventOnce(trophies >= 300 ? "AF_Trophy300" : "AF_Trophy100", "af_level_achieved",
        {{"af_score", std::to_string(trophies)}});
  const auto last_reward_of_class_1 = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(TBL::ClassRewardKey(1, 5));
  if (last_reward_of_class_1 && trophies >= last_reward_of_class_1->Trophy)
    attribution.SendAFEventOnce("AF_Class1Complete", AFEvent::CLASS_1_COMPLETE);
}

// Marks an emoticon or avatar as owned and new. Returns false if the player already owned it, or if `record` is null.
template <class Record>
bool MarkOwned(const Shared<Record>& record) {
  if (!record || record->IsHaved) return false;
  record->IsHaved = true;
  record->IsNew = true;
  return true;
}

// Adds a card to the items that the player will see. All copies of a card are shown as one item.
void AddToShown(List<UserItemInfo>& shown, const RewardCardInfo& reward) {
  auto item = std::ranges::find(shown, reward.CardID, &UserItemInfo::ItemID);
  if (item == shown.end())
    item = shown.emplace(shown.end(), reward.CardID, reward.CardCount);
  else
    item->ItemCount = ClampedSum(item->ItemCount, reward.CardCount);
  item->AddCountOverRewardInfo(reward.CountOverRewardItemID, reward.CountOverRewardItemCount);
}

// Adds the copies to the card, and reports them to analytics.
void AddCopies(CardDataInfo& card, const RewardCardInfo& reward) {
  const bool is_first_copy = card.CardCount <= 0;
  card.CardCount = ClampedSum(card.CardCount, reward.CardCount);
  // For a new card, reward.CardLevel is its level. For a card that the player already had, it is the number of levels
  // to add.
  card.Level = is_first_copy ? std::max(reward.CardLevel, card.StartLevel) : ClampedSum(card.Level, reward.CardLevel);
  card.NewCard = is_first_copy;
  card.CardDataRefresh();

  AnalyticsEventManager::Instance().SendAE_GetCard(card.CardRating, reward.CardCount);
  if (is_first_copy && card.CardRating == TBL::HighestRating)
    AppsFlyerManager::Instance().SendAFEventOnce(
        "AF_FirstGetSSR", AFEvent::FIRST_GET_SSRCARD, {{"af_param_1", std::to_string(reward.CardID)}});
}

}  // namespace

void UserInfoManager::AddUserItem(int item_id, int item_count) {
  const auto item = ITEMDATA_TABLE::FindById(item_id);
  if (!item) return;
  if (int* amount = AmountOf(*this, item->ItemType)) *amount = ClampedSum(*amount, item_count);
  // The line above has already added gold, jewels and trophies. Their cases only report the change.
  switch (item->ItemType) {
    case UserItemType::Gold: ReportCurrency("gold", item_count); break;
    case UserItemType::Cash:
    case UserItemType::ChargedCash: ReportCurrency("diamond", item_count); break;
    case UserItemType::Trophy:
      if (item_count > 0) AnalyticsEventManager::Instance().SendAE_GetTrophy(m_iTrophy, m_iClass);
      ReportTrophies(m_iTrophy);
      break;
    case UserItemType::Emoticon:
      if (const auto emoticon = GetEmoticonDataInfo(item_id); MarkOwned(emoticon)) {
        emoticon->GetTime = DateTime::Now().ticks;
        CollectionChanged();
      }
      break;
    case UserItemType::Avatar:
      if (MarkOwned(GetAvatarDataInfo(item_id))) CollectionChanged();
      break;
    case UserItemType::MasteryPoint:
      for (const auto& preset : UserMasteryDeckInfoList)
        preset->MasteryPoint = ClampedSum(preset->MasteryPoint, item_count);
      break;
    case UserItemType::SeasonPassTicket: m_bSeasonPass = item_count > 0; break;
    case UserItemType::SeasonPassTier:
      m_curSeasonPassTier = ClampedSum(m_curSeasonPassTier, item_count);
      if (item_count > 0) AnalyticsEventManager::Instance().SendAE_SeasonPassTier(m_curSeasonPassTier);
      break;
    case UserItemType::SeasonPassGoldPoint:
      m_curSeasonPassGoldPoint = ClampedSum(m_curSeasonPassGoldPoint, item_count);
      break;
    case UserItemType::SeasonPassGold:
      m_curSeasonPassReceiveGold = ClampedSum(m_curSeasonPassReceiveGold, item_count);
      break;
    default: break;  // other functions add cards, card packs and tickets for battles
  }
}

void UserInfoManager::RemoveUserItem(int item_id, int item_count) {
  const auto item = ITEMDATA_TABLE::FindById(item_id);
  if (int* amount = item ? AmountOf(*this, item->ItemType) : nullptr) *amount = ClampedDifference(*amount, item_count);
}

bool UserInfoManager::NeedCostItemCount(UserItemType item_type, int item_need_count) const {
  switch (item_type) {
    case UserItemType::Gold: return m_iGold >= item_need_count;
    case UserItemType::Cash:
    case UserItemType::ChargedCash: return TotalJewel() >= item_need_count;
    case UserItemType::QuestPoint: return m_iQuestPoint >= item_need_count;
    case UserItemType::HonorPoint: return m_iHonorPoint >= item_need_count;
    case UserItemType::RoyalPassPoint: return m_iRoyalPass >= item_need_count;
    case UserItemType::Trophy: return m_iTrophy >= item_need_count;
    default: return false;  // prices use only the item types above
  }
}

void UserInfoManager::AddUserItemInfo(const List<UserItemInfo>& items) {
  if (items.empty()) return;
  for (const UserItemInfo& item : items) AddUserItem(item.ItemID, item.ItemCount);
  AmountsChanged();
}

List<UserItemInfo> UserInfoManager::AddReward(const List<UserItemInfo>& items) {
  List<UserItemInfo> shown;
  for (const UserItemInfo& item : items) {
    AddUserItem(item.ItemID, item.ItemCount);
    if (item.CountOverRewardItemType != UserItemType::None)
      AddUserItem(item.CountOverRewardItemID, item.CountOverRewardItemCount);
    // The season pass is not shown as a reward: buying it opens its page instead.
    if (item.ItemType != UserItemType::SeasonPassTicket) shown.push_back(item);
  }
  return shown;
}

List<UserItemInfo> UserInfoManager::AddReward(const List<UserItemInfo>& items, const List<RewardCardInfo>& cards) {
  List<UserItemInfo> shown = AddReward(items);
  std::ranges::copy(AddRewardCard(cards), std::back_inserter(shown));
  return shown;
}

List<UserItemInfo> UserInfoManager::AddRewardCard(const List<RewardCardInfo>& cards) {
  if (cards.empty()) return {};
  List<UserItemInfo> shown;
  for (const RewardCardInfo& reward : cards) {
    const auto card = GetCardDataInfo(reward.CardID);
    if (!card) continue;
    AddToShown(shown, reward);
    AddCopies(*card, reward);
    if (reward.CountOverRewardItemType != UserItemType::None)
      AddUserItem(reward.CountOverRewardItemID, reward.CountOverRewardItemCount);
  }
  CollectionChanged();
  return shown;
}

void UserInfoManager::AddPackContents(const List<UserItemInfo>& contents) {
  List<RewardCardInfo> cards;
  for (const UserItemInfo& item : contents)
    if (item.ItemType == UserItemType::Card) cards.emplace_back(item.ItemID, item.ItemCount);
  // If `contents` includes a card, the first argument of AddReward only adds the gold for surplus copies. The second
  // argument adds the copies themselves.
  AddReward(contents, cards);
  AmountsChanged();
}

List<UserItemInfo> UserInfoManager::RemoveReward(const List<UserItemInfo>& items) {
  if (items.empty()) return items;
  for (const UserItemInfo& item : items) RemoveUserItem(item.ItemID, item.ItemCount);
  AmountsChanged();
  return items;
}

int UserInfoManager::ShownMasteryPoints(int total) const { return ClampedDifference(total, UnshownMasteryPoints); }

void UserInfoManager::AddExpAndLevels(int exp, int levels, int mastery_points) {
  m_iEXP = ClampedSum(m_iEXP, exp);
  m_level = ClampedSum(m_level, levels);
  m_iMasteryPoint = ClampedSum(m_iMasteryPoint, mastery_points);
  UnshownMasteryPoints = ClampedDifference(UnshownMasteryPoints, mastery_points);
  for (const auto& preset : UserMasteryDeckInfoList)
    preset->MasteryPoint = ClampedSum(preset->MasteryPoint, mastery_points);
  if (levels <= 0) return;
  AnalyticsEventManager::Instance().SendAE_LevelUp(m_level);
  if (m_level == 3) AppsFlyerManager::Instance().SendAFEvent("af_level_achieved", {{"af_level", "3"}});
}
