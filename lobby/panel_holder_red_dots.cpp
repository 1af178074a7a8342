// The badges (red dots) on the lobby's buttons. Code that changes the count of a badge calls RefreshDot, which marks
// the badge. All marked badges are redrawn together.
#include "account/user_info_manager.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "shop/shop_manager.h"
#include "ui/red_dot.h"
#include "ui/ui_manager.h"

void RefreshDot(RedDotContentsType type) {
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder) lobby->AddRedDotContentsUpdateInfo(type);
}

static constexpr float MinRefreshInterval = 0.5f;  // seconds

void PanelHolder::AddRedDotContentsUpdateInfo(RedDotContentsType red_dot_update_type) {
  RedDotContentsUpdateType = static_cast<RedDotContentsType>(
      static_cast<int>(RedDotContentsUpdateType) | static_cast<int>(red_dot_update_type));
}

void PanelHolder::ClearRedDotContentsUpdateInfo() {
  RedDotContentsUpdateType = RedDotContentsType::None;
  PrevRedDotContentsUpdateTime = engine::Clock::now;
}

bool PanelHolder::CheckRedDotContentsUpdateInfo(RedDotContentsType red_dot_update_type) const {
  return static_cast<int>(RedDotContentsUpdateType) & static_cast<int>(red_dot_update_type);
}

void PanelHolder::ProcessRedDotContentsUpdateInfo() {
  if (RedDotContentsUpdateType == RedDotContentsType::None) return;
  if (engine::Clock::now - PrevRedDotContentsUpdateTime < MinRefreshInterval - engine::Clock::Tolerance) return;
  // Clears the marks even if RedDotUpdate throws an exception, so that the exception isn't repeated in each frame.
  const engine::Finally done{{this, [this] { ClearRedDotContentsUpdateInfo(); }}};
  RedDotUpdate();
}

void PanelHolder::ShowDots(RedDotType type, bool is_shown, int count, int reward_item) {
  for (const Ref<RedDot>& dot : RedDotList)
    if (dot->type == type) dot->UpdateRedDot(is_shown, std::max(count, 0), reward_item);
}
void PanelHolder::ShowDots(RedDotType type, int count) { ShowDots(type, count > 0, count); }

void PanelHolder::RedDotUpdate() {
  using enum RedDotContentsType;
  const auto is_marked = [this](auto... types) { return (CheckRedDotContentsUpdateInfo(types) || ...); };

  if (is_marked(Quest)) ShowDots(RedDotType::Quest, User().GetUserQuestRedDotCount());
  if (is_marked(Mail, Hamburger, GameNews)) {
    const int mail_count = User().GetMailRedDotCount();
    const int news_count = User().GetGameNewsRedDotCount(GMNewsType::Normal);
    if (is_marked(Mail)) ShowDots(RedDotType::Mail, mail_count);
    if (is_marked(GameNews)) ShowDots(RedDotType::GameNews, news_count);
    ShowDots(RedDotType::Hamburger, mail_count + news_count + User().GetInviteFriendRedDotCount());
  }
  if (is_marked(DeckPage)) ShowDeckDots();
  if (is_marked(SeasonPass)) {
    SeasonPassUpdate();
    ShowDots(RedDotType::SeasonPass, User().GetSeasonPassRewardRedDotCount());
  }
  if (is_marked(ClassProgress)) {
    int reward_item = 0;
    const int count = User().GetClassProgressRedDotCount(reward_item);
    ShowDots(RedDotType::ClassProgress, count > 0, count, count > 0 ? reward_item : 0);
  }
  if (is_marked(ShopPage)) ShowShopDots();
  if (is_marked(GuideMission)) {
    if (User().GetGuideMissionNewDot()) {
      for (const Ref<RedDot>& dot : RedDotList)
        if (dot->type == RedDotType::GuideMission) dot->UpdateNewDot();
    } else {
      ShowDots(RedDotType::GuideMission, User().GetGuideMissionRewardCount());
    }
  }
  if (is_marked(InviteFriend)) ShowDots(RedDotType::InviteFriend, User().GetInviteFriendRedDotCount());
}

// The deck editor's tab in the lobby shows only one badge: for new items, or else for mastery points that the player
// can spend, or else for cards that can be levelled up.
void PanelHolder::ShowDeckDots() {
  const bool has_new_cards = User().GetNewCardCount() > 0;
  const bool has_new_emoticons = User().GetNewEmoticonCount() > 0;
  const bool has_new_avatars = User().GetNewAvatarCount() > 0;
  const bool has_new_items = has_new_cards || has_new_emoticons || has_new_avatars;
  const int mastery_points = has_new_items ? 0 : User().GetUserMasteryRedDotCount();
  const int upgradable_cards = has_new_items || mastery_points > 0 ? 0 : User().GetEnableLevelupCardCount();
  ShowDots(RedDotType::LobbyMenu_Deck_New, has_new_items, 0);
  ShowDots(RedDotType::DeckPage_CardTab_New, has_new_cards, 0);
  ShowDots(RedDotType::DeckPage_EmoticonTab_New, has_new_emoticons, 0);
  ShowDots(RedDotType::DeckPage_AvatarTab_New, has_new_avatars, 0);
  ShowDots(RedDotType::LobbyMenu_Deck_MasteryPoint, mastery_points);
  ShowDots(RedDotType::LobbyMenu_Deck_Levelup, upgradable_cards);
  if (const Ref<LobbyDeckInfo> deck = UI().lobbyDeckInfo) deck->SetMasteryIcon();
}

void PanelHolder::ShowShopDots() {
  ShopManager& shop = ShopManager::Instance();
  if (curIndex == Shop) shop.ShopNewRedDot = false;
  ShowDots(RedDotType::LobbyMenu_Shop_New, shop.ShopNewRedDot, 0);
  ShowDots(RedDotType::LobbyMenu_Shop_Free, shop.ShopNewRedDot ? 0 : shop.GetShopFreeProductRedDotCount());
}
