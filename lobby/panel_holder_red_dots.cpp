// The badges on the lobby's buttons. Code that changes a count marks its badges with RefreshDot, and all marked badges
// are redrawn together.
#include "account/user_info_manager.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "shop/shop_manager.h"
#include "ui/red_dot.h"
#include "ui/ui_manager.h"

void RefreshDot(RedDotContentsType type) {
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder) lobby->AddRedDotContentsUpdateInfo(type);
}

static constexpr float RefreshTime = 0.5f;  // seconds between two refreshes, at least

void PanelHolder::AddRedDotContentsUpdateInfo(RedDotContentsType RedDotUpdateType) {
  RedDotContentsUpdateType =
      static_cast<RedDotContentsType>(static_cast<int>(RedDotContentsUpdateType) | static_cast<int>(RedDotUpdateType));
}

void PanelHolder::ClearRedDotContentsUpdateInfo() {
  RedDotContentsUpdateType = RedDotContentsType::None;
  PrevRedDotContentsUpdateTime = engine::Clock::now;
}

bool PanelHolder::CheckRedDotContentsUpdateInfo(RedDotContentsType RedDotUpdateType) const {
  return static_cast<int>(RedDotContentsUpdateType) & static_cast<int>(RedDotUpdateType);
}

void PanelHolder::ProcessRedDotContentsUpdateInfo() {
  if (RedDotContentsUpdateType == RedDotContentsType::None) return;
  if (engine::Clock::now - PrevRedDotContentsUpdateTime < RefreshTime - engine::Clock::Tolerance) return;
  const engine::Finally done{
      {this, [this] { ClearRedDotContentsUpdateInfo(); }}};  // an error must not be repeated in each frame
  RedDotUpdate();
}

void PanelHolder::ShowDots(RedDotType type, bool shown, int count, int reward_item) {
  for (const Ref<RedDot>& dot : RedDotList)
    if (dot->type == type) dot->UpdateRedDot(shown, std::max(count, 0), reward_item);
}
void PanelHolder::ShowDots(RedDotType type, int count) { ShowDots(type, count > 0, count); }

void PanelHolder::RedDotUpdate() {
  using enum RedDotContentsType;
  const auto due = [this](auto... types) { return (CheckRedDotContentsUpdateInfo(types) || ...); };

  if (due(Quest)) ShowDots(RedDotType::Quest, User().GetUserQuestRedDotCount());
  if (due(Mail, Hamburger, GameNews)) {
    const int mail = User().GetMailRedDotCount(), news = User().GetGameNewsRedDotCount(GMNewsType::Normal);
    if (due(Mail)) ShowDots(RedDotType::Mail, mail);
    if (due(GameNews)) ShowDots(RedDotType::GameNews, news);
    ShowDots(RedDotType::Hamburger, mail + news + User().GetInviteFriendRedDotCount());
  }
  if (due(DeckPage)) ShowDeckDots();
  if (due(SeasonPass)) {
    SeasonPassUpdate();
    ShowDots(RedDotType::SeasonPass, User().GetSeasonPassRewardRedDotCount());
  }
  if (due(ClassProgress)) {
    int reward_item = 0;
    const int count = User().GetClassProgressRedDotCount(reward_item);
    ShowDots(RedDotType::ClassProgress, count > 0, count, count > 0 ? reward_item : 0);
  }
  if (due(ShopPage)) ShowShopDots();
  if (due(GuideMission)) {
    if (!User().GetGuideMissionNewDot())
      ShowDots(RedDotType::GuideMission, User().GetGuideMissionRewardCount());
    else
      for (const Ref<RedDot>& dot : RedDotList)
        if (dot->type == RedDotType::GuideMission) dot->UpdateNewDot();
  }
  if (due(InviteFriend)) ShowDots(RedDotType::InviteFriend, User().GetInviteFriendRedDotCount());
}

// The deck's tab shows one badge at a time: for new items, then for mastery points, then for cards to level up.
void PanelHolder::ShowDeckDots() {
  const bool cards = User().GetNewCardCount() > 0, emoticons = User().GetNewEmoticonCount() > 0;
  const bool avatars = User().GetNewAvatarCount() > 0, any = cards || emoticons || avatars;
  const int points = any ? 0 : User().GetUserMasteryRedDotCount();
  const int level_ups = any || points > 0 ? 0 : User().GetEnableLevelupCardCount();
  ShowDots(RedDotType::LobbyMenu_Deck_New, any, 0);
  ShowDots(RedDotType::DeckPage_CardTab_New, cards, 0);
  ShowDots(RedDotType::DeckPage_EmoticonTab_New, emoticons, 0);
  ShowDots(RedDotType::DeckPage_AvatarTab_New, avatars, 0);
  ShowDots(RedDotType::LobbyMenu_Deck_MasteryPoint, points);
  ShowDots(RedDotType::LobbyMenu_Deck_Levelup, level_ups);
  if (const Ref<LobbyDeckInfo> deck = UI().lobbyDeckInfo) deck->SetMasteryIcon();
}

void PanelHolder::ShowShopDots() {
  ShopManager& shop = ShopManager::Instance();
  ShowDots(RedDotType::LobbyMenu_Shop_New, shop.ShopNewRedDot && curIndex != Shop, 0);
  ShowDots(RedDotType::LobbyMenu_Shop_Free, shop.ShopNewRedDot ? 0 : shop.GetShopFreeProductRedDotCount());
  if (curIndex == Shop) shop.ShopNewRedDot = false;
}
