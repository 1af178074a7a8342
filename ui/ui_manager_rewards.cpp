// Shows rewards as particles that fly to a counter. The counter starts to count up when the first particle arrives.
#include "account/user_info_manager.h"
#include "battle_view/particle_movement.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "engine/clamped_int.h"
#include "lobby/cooperation_ui.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/panel_holder.h"
#include "net/packet_handler.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/event_mode_panel.h"
#include "progression/maze.h"
#include "progression/quest_ui.h"
#include "ui/reward_purse.h"
#include "ui/ui_manager.h"

using NetworkVeltrane::PacketHandler;

// The particle effect of a flying item. Its particles start as a stream (`rate`) or all at once (`burst`).
struct UIManager::FlightEffect {
  const char* effect;     // name of the template
  const char* particles;  // path of the particles in the template
  int sound;
  float rate = 0;  // particles per second; 0 keeps the template's rate
  int burst = 0;   // number of particles that start at once; 0 keeps the template's number
};

// Gold or jewels that the player gets.
struct UIManager::MoneyReward {
  UserItemType type;
  int amount;
  Ref<SceneObject> counter;  // the object in the lobby to which the particles fly
  Ref<Picture> flash_image;  // lights up when particles arrive at the counter
  Action<> count_up;         // raises the counter's amount
};

static constexpr double FlightTime = 2;  // seconds until all particles have arrived
static constexpr float FlashTime = 0.05f, PulseTime = 0.05f, BonusDelay = 1;  // seconds

static float ParticleRate(int amount, int small_amount, int medium_amount) {
  if (amount <= small_amount) return 20;
  return amount <= medium_amount ? 50 : 100;
}

static int ParticleCountOfExp(int exp) {
  if (exp < 100) return 10;
  return exp < 200 ? 20 : 30;
}

// Creates an effect at `position`, with the rotation and scale of the current canvas.
static Ref<SceneObject> CreateEffect(const std::string& name, const Vector3& position) {
  const Ref<SceneObject> created = PrefabConstData::GetInstancePrefab(name);
  if (!created) return nullptr;
  const Ref<Canvas> canvas = UI().NowUICanvas;
  engine::Placement place = canvas ? engine::WorldPlacement(canvas->object()) : engine::Placement();
  place.position = position;
  engine::SetWorldPlacement(*created, place);
  return created;
}

// Returns `position`, or the nearest point at the edge of the screen if `position` is outside. If the player scrolls or
// closes a long page before the server's answer arrives, the reward can be far outside. Particles that started there
// would disappear before they reached the counter, and the counter would not count up.
static Vector3 NearestOnScreen(const Vector3& position) {
  const Ref<Canvas> canvas = UI().NowUICanvas;
  if (!canvas) return position;
  const engine::Rect screen = engine::AreaOf(canvas->object());
  Vector3 point = engine::LocalPoint(canvas->object(), position);
  point.x = std::clamp(point.x, screen.x, screen.x + screen.width);
  point.y = std::clamp(point.y, screen.y, screen.y + screen.height);
  return engine::WorldPoint(canvas->object(), point);
}

// How a counter changes when a reward arrives there.
struct CounterChange {
  int old_amount = 0, gained = 0;
};
// `amount_in_account` already includes the reward. If the player has spent gold or jewels in the meantime, it can be
// less than `reward`. The counter then starts at 0.
static CounterChange ChangeByReward(int reward, int amount_in_account) {
  const int old_amount = std::max(0, ClampedDifference(amount_in_account, reward));
  return {old_amount, ClampedDifference(amount_in_account, old_amount)};
}

// ---- the flight of one item ----

// `on_first_arrival` runs when the first particle arrives, or at once if the effect or the target is missing.
// `on_later_arrival` runs when another particle arrives. If `vanish_on_arrival` is false, the particles stay at the
// target, and `on_later_arrival` also runs in each frame.
void UIManager::Fly(const FlightEffect& flight, Vector3 from, Ref<SceneObject> to, bool vanish_on_arrival,
    Action<> on_first_arrival, Action<> on_later_arrival) {
  const Ref<SceneObject> effect = CreateEffect(flight.effect, NearestOnScreen(from));
  const Ref child = effect ? effect->Find(flight.particles) : nullptr;
  if (const Ref particles = child ? child->GetInChildren<Particles>() : nullptr) {
    if (flight.rate > 0) particles->rate = flight.rate;
    if (flight.burst > 0 && !particles->bursts.empty()) particles->bursts[0].count = flight.burst;
  }
  const Ref movement = child ? effect->GetInChildren<Effects::ParticleMovement>() : nullptr;
  if (!movement || !to) {
    on_first_arrival();
    return;
  }
  Sounds().PlaySound(flight.sound);
  flights_end_ = engine::Clock::now + FlightTime;
  const auto has_arrived = std::make_shared<bool>(false);
  const Action<> arrival{this, [=] {
    if (std::exchange(*has_arrived, true)) {
      on_later_arrival();
    } else {
      on_first_arrival();
    }
  }};
  movement->InitAttractorMove(to, /*is_auto_kill=*/true, vanish_on_arrival, arrival, nullptr);
  std::erase(flights_, nullptr);
  flights_.push_back(movement);
}

// Ends all flights as if the particles had arrived. Called when a page opens, so that no particles fly across it.
void UIManager::EndFlights() {
  for (const Ref<Effects::ParticleMovement>& flight : std::exchange(flights_, {}))
    if (flight) flight->ArriveAtOnce();
}

// Returns an action that shows the image for a moment.
Action<> UIManager::Flash(Ref<Picture> image) {
  return {this, [this, image] {
    if (!image || image->object().active()) return;
    image->SetObjectActive(true);
    CoroutineEx::StartWaitThenCallback(*this, FlashTime, {image, [image] { image->SetObjectActive(false); }});
  }};
}

// Lets gold or jewels fly to the lobby's counter. If a page covers the lobby, they fly to a purse instead, which is a
// temporary counter on that page.
void UIManager::FlyMoney(const FlightEffect& flight, Vector3 from, const MoneyReward& reward) {
  const bool covered = NowUICanvas && LobbyUICanvas && !LobbyUICanvas->object().active();
  const Ref purse = covered ? RewardPurse::Open(NowUICanvas->object(), reward.type, reward.amount) : nullptr;
  if (!purse) {
    Fly(flight, from, reward.counter, /*vanish_on_arrival=*/currentUI != CurrentUIType::Lobby, reward.count_up,
        Flash(reward.flash_image));
    return;
  }
  reward.count_up();  // the lobby's counter is hidden, so it need not wait for the particles
  Fly(flight, from, &purse->Icon->object(), /*vanish_on_arrival=*/true, {purse, [purse] { purse->CountUp(); }},
      Flash(purse->Flash));
}

void UIManager::PlayItemRewardActionEffect(const UserItemInfo& reward_item, Vector3 position, Action<>) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(reward_item.ItemID);
  if (!item) return;
  const Ref<PanelHolder> lobby = LobbyUIPanelHolder;
  const int count = reward_item.ItemCount;
  const bool vanish_on_arrival = currentUI != CurrentUIType::Lobby;
  switch (item->ItemType) {
    case UserItemType::Gold: {
      const auto [old_amount, gained] = ChangeByReward(count, User().m_iGold);
      // The player may spend gold during the flight, so the counter ends with the current amount.
      const Action<> show_total{lobby, [=] { lobby->GoldTextUpdate(User().m_iGold); }};
      const Action<> count_up{lobby, [=] { lobby->GoldUpdateAction(gained, old_amount, show_total); }};
      if (count < 1) {
        count_up();
        return;
      }
      lobby->GoldTextUpdate(old_amount);
      FlyMoney(
          {.effect = "UI_CoinAction_01", .particles = "Burst", .sound = 100038, .rate = ParticleRate(count, 500, 1000)},
          position, {item->ItemType, count, lobby->Gold_ParticleEnd, lobby->GoldArrivalImage, count_up});
      return;
    }
    case UserItemType::Cash:
    case UserItemType::ChargedCash: {
      const auto [old_amount, gained] = ChangeByReward(count, User().TotalJewel());
      const Action<> show_total{lobby, [=] { lobby->CashTextUpdate(User().TotalJewel()); }};
      const Action<> count_up{lobby, [=] { lobby->CashUpdateAction(gained, old_amount, show_total); }};
      if (count < 1) {
        count_up();
        return;
      }
      lobby->CashTextUpdate(old_amount);
      FlyMoney(
          {.effect = "UI_CashAction_01", .particles = "Burst", .sound = 100039, .rate = ParticleRate(count, 500, 1000)},
          position, {item->ItemType, count, lobby->Cash_ParticleEnd, lobby->CashArrivalImage, count_up});
      return;
    }
    case UserItemType::QuestPoint: {
      const Ref<QuestUI> quests = questUI;
      if (count < 1 || !quests || !quests->shown()) return;
      quests->QuestPointAction = true;
      Fly({.effect = "UI_QuestPointAction_01", .particles = "Burst", .sound = 100056, .burst = std::max(count / 5, 1)},
          position, quests->QuestPoint_ParticleEnd, vanish_on_arrival,
          {quests, [=] { quests->QuestPointUpdate(count); }}, nullptr);
      return;
    }
    case UserItemType::RoyalPassPoint: {
      const auto [old_amount, gained] = ChangeByReward(count, User().m_iRoyalPass);
      const Action<> count_up{lobby, [=] { lobby->StampUpdateAction(gained, old_amount, nullptr); }};
      if (count < 1) {
        count_up();
        return;
      }
      Fly({.effect = "UI_StampAction_01", .particles = "Stamp001", .sound = 100056, .burst = std::min(count, 10)},
          position, lobby->Stamp_ParticleEnd, vanish_on_arrival, count_up, nullptr);
      return;
    }
    case UserItemType::Trophy: {
      const auto [old_amount, gained] = ChangeByReward(count, User().m_iTrophy);
      const Action<> count_up{lobby, [=] { lobby->TrophyUpdateAction(gained, old_amount, nullptr); }};
      if (count < 1) {
        count_up();
        return;
      }
      Fly({.effect = "UI_CrownAction_01", .particles = "Burst", .sound = 100024, .rate = ParticleRate(count, 50, 100)},
          position, lobby->Trophy_ParticleEnd, vanish_on_arrival, count_up, {this, [this] { PulseTrophyCounter(); }});
      return;
    }
    default: return;
  }
}

void UIManager::PulseTrophyCounter() {
  const Ref<Picture> image = LobbyUIPanelHolder ? LobbyUIPanelHolder->TrophyArrivalImage : nullptr;
  if (!image || (TrophyArrivalSequence && TrophyArrivalSequence->IsPlaying())) return;
  SceneObject& object = image->object();
  TrophyArrivalSequence = &Motion::Sequence(image)
                               .Append(Motion::To(object, &SceneObject::scale, ArrivalEndScale, PulseTime))
                               .Append(PulseTime)
                               .Append(Motion::To(object, &SceneObject::scale, ArrivalStartScale, PulseTime));
  TrophyArrivalSequence->OnComplete = {image, [this, image] { image->object().scale = ArrivalStartScale; }};
}

void UIManager::CardLevelUpAction(int add_exp, int add_level, int add_mastery_point) {
  const Ref<PanelHolder> lobby = LobbyUIPanelHolder;
  const Ref<NewCardInfoPopup> card = cardInfoPopup.As<NewCardInfoPopup>();
  const Vector3 from = card && card->LevelupOnBtn ? engine::WorldPosition(card->LevelupOnBtn->object()) : Vector3();
  // The levels must be added to the account exactly once. Usually, `count_up` does this when the first particle
  // arrives. If a scene change destroys the particles before that, the destructor of `add_if_lost` does it.
  const Action<> add_levels{&User(), [=] { PanelHolder::AddExpAndLevels(add_exp, add_level, add_mastery_point); }};
  const auto add_if_lost = std::make_shared<engine::Finally>(add_levels);
  const Action<> count_up{lobby, [=] {
    add_if_lost->action = nullptr;
    lobby->NolloEXPUpdateAction(add_exp, add_level, add_mastery_point, nullptr);
  }};
  if (add_exp <= 0) {
    count_up();
    return;
  }
  Fly({.effect = "UI_NolloPointAction_01", .particles = "Burst", .sound = 100054, .burst = ParticleCountOfExp(add_exp)},
      from, lobby->NolloLevel_ParticleEnd, /*vanish_on_arrival=*/false, count_up, nullptr);
}

// Plays an effect once, and then destroys it.
void UIManager::PlayShortEffect(const std::string& name, const Vector3& pos) {
  const Ref<SceneObject> effect = CreateEffect(name, pos);
  const Ref particles = effect ? effect->GetInChildren<Particles>() : nullptr;
  if (particles)
    CoroutineEx::StartWaitThenCallback(*this, particles->duration, {effect, [effect] { effect->Destroy(); }});
}

Routine UIManager::BounsRewardAction(UserItemInfo info, Vector3 pos) {
  co_await Seconds{BonusDelay};
  PlayShortEffect("UI_BonusFlash_001", pos);
  PlayItemRewardActionEffect(info, pos, nullptr);
}

// ---- items that fly when the reward page has closed ----

bool UIManager::IsShowLobbyRewardActionUI() const {
  switch (currentUI) {
    case CurrentUIType::Lobby:
    case CurrentUIType::SeasonPass:
    case CurrentUIType::ClassProgress:
    case CurrentUIType::GuideMission:
    case CurrentUIType::AIEventMode:
    case CurrentUIType::InviteFriend: return true;
    default: return false;
  }
}

// Adds up equal items that start to fly at the same time from the same place. If they flew separately, each of them
// would count up the same counter, which would then jump back and forth between two numbers.
static List<RewardActionData> Combined(const List<RewardActionData>& actions) {
  List<RewardActionData> combined;
  for (const RewardActionData& action : actions) {
    const auto equal = std::ranges::find_if(combined, [&](const RewardActionData& earlier) {
      return earlier.itemInfo.ItemID == action.itemInfo.ItemID && earlier.EffectPos == action.EffectPos &&
             earlier.DelayTime == action.DelayTime;
    });
    if (equal == combined.end())
      combined.push_back(action);
    else
      equal->itemInfo.ItemCount = ClampedSum(equal->itemInfo.ItemCount, action.itemInfo.ItemCount);
  }
  return combined;
}

void UIManager::RewardAction() {
  if (rewardActionList.empty()) {
    UpdateUserData();
    return;
  }
  // The list is not cleared here, but before it is filled again.
  for (const RewardActionData& action : Combined(rewardActionList))
    StartRoutine(PlayItemRewardActionEffect(action, nullptr));
}

Routine UIManager::PlayItemRewardActionEffect(RewardActionData action_data, Action<>) {
  if (action_data.DelayTime > 0) co_await Seconds{action_data.DelayTime};
  if (!action_data.AddEffect.empty()) PlayShortEffect(action_data.AddEffect, action_data.EffectPos);
  PlayItemRewardActionEffect(action_data.itemInfo, action_data.EffectPos, nullptr);
}

// ---- rewards of battles, which the lobby shows afterwards ----

static void AddToQueue(List<UserItemInfo>& queue, const List<UserItemInfo>& items) {
  if (queue.empty()) {
    queue = items;  // unchanged: if `items` has several entries for the same item, they stay separate
    return;
  }
  for (const UserItemInfo& item : items) {
    const auto queued = std::ranges::find(queue, item.ItemID, &UserItemInfo::ItemID);
    if (queued != queue.end())
      queued->ItemCount = ClampedSum(queued->ItemCount, item.ItemCount);
    else
      queue.emplace_back(item.ItemID, item.ItemCount);
  }
}

void UIManager::AddLobbyRewardItem(const List<UserItemInfo>& add_item_list) {
  AddToQueue(LobbyRewardItemList, add_item_list);
}

void UIManager::AddLobbyRewardsToAccount() {
  const List<UserItemInfo> items = std::exchange(LobbyRewardItemList, {});
  for (const UserItemInfo& item : items) {
    if (PacketHandler::GetItemType(item.ItemID) == UserItemType::Trophy)
      // Not added with AddUserItem, because it would also report the trophies to analytics.
      User().m_iTrophy = ClampedSum(User().m_iTrophy, item.ItemCount);
    else
      User().AddUserItem(item.ItemID, item.ItemCount);
  }
  AddToQueue(UnshownRewards, items);
}

void UIManager::ForgetLobbyRewards() {
  LobbyRewardItemList.clear();
  UnshownRewards.clear();
}

// Where the rewards of the last battle start to fly: at the page or button from which the player entered the battle.
Vector3 UIManager::LobbyRewardStartPosition() const {
  const auto position_on_page = [](const auto& page) { return page ? page->GetRewardEffectPosition() : Vector3(); };
  const auto position_of_event = [&](EventModeType type) {
    return LobbyEventModePanel ? LobbyEventModePanel->GetEventModeItemPosition(type) : Vector3();
  };
  switch (prevGameType) {
    case PlayGameType::MAZE: return position_on_page(MazeUI);
    case PlayGameType::COOP: return position_on_page(CooperationModeUI);
    case PlayGameType::RANDOMDECK: return position_of_event(EventModeType::RandomDeckMode);
    case PlayGameType::DEATHMATCH: return position_on_page(LobbyDeathMatchEventModeUI);
    case PlayGameType::MIRRORMODE: return position_of_event(EventModeType::MirrorMode);
    default: return LobbyUIPanelHolder ? engine::WorldPosition(*LobbyUIPanelHolder->PVPBtn) : Vector3();
  }
}

void UIManager::LobbyItemRewardAction() {
  AddLobbyRewardsToAccount();
  const List<UserItemInfo> items = std::exchange(UnshownRewards, {});
  if (items.empty()) return;
  Vector3 from;
  engine::Guarded([&] { from = LobbyRewardStartPosition(); });
  const auto fly = [&](const UserItemInfo& item) {
    engine::Guarded([&] { PlayItemRewardActionEffect(item, from, nullptr); });
  };
  UserItemInfo jewels;  // purchased and free jewels together, since they fly as one item
  for (const UserItemInfo& item : items) {
    switch (PacketHandler::GetItemType(item.ItemID)) {
      case UserItemType::Cash:
      case UserItemType::ChargedCash:
        if (jewels.ItemID == 0) jewels.ItemID = item.ItemID;
        jewels.ItemCount = ClampedSum(jewels.ItemCount, item.ItemCount);
        break;
      case UserItemType::SeasonPassTier:
        // No particles fly for a new tier. But the stamp counter must show how many points the next tier needs.
        if (LobbyUIPanelHolder) LobbyUIPanelHolder->StampUpdateAction(0, User().m_iRoyalPass, nullptr);
        break;
      default: fly(item);
    }
  }
  if (jewels.ItemID != 0) fly(jewels);
  if (!LobbyUIPanelHolder) return;
  LobbyUIPanelHolder->SeasonPassUpdate();
  LobbyUIPanelHolder->UpdateProfileAndProgress();
}

// ---- the reward page ----

void UIManager::ReservedSetRewardUI(
    const List<RewardActionData>& extra_items, const List<Ref<ItemIcon>>& icons, Action<> on_closed) {
  const List<UserItemInfo> items = std::exchange(LobbyRewardItemList, {});
  const List<Ref<ItemIcon>> start_icons = icons;  // a copy, since `icons` may refer to the list that is cleared below
  const Vector3 from = std::exchange(rewardEffectStartPos, {});
  rewardEffectItemIconStartPosList.clear();
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->EnableLobbyProcess = false;
  const Action<> fly{this, [this, extra_items, on_closed] {
    for (const RewardActionData& action : extra_items) rewardActionList.push_back(action);
    if (LobbyUIPanelHolder) LobbyUIPanelHolder->EnableLobbyProcess = true;
    RewardAction();
    on_closed();
  }};
  if (items.empty()) {  // no reward page opens; only the items of `extra_items` fly
    rewardActionList.clear();
    fly();
  } else if (start_icons.empty()) {
    SetRewardUI(items, from, fly);
  } else {
    SetRewardUI(items, start_icons, fly);
  }
}
