#include "tests/journeys/wanderer.h"

#include <iterator>
#include <sstream>

#include <fmt/format.h>

#include "account/user_info_manager.h"
#include "app/dev_console.h"
#include "app/scene_change_manager.h"
#include "backend/game/account_store.h"
#include "battle_view/auto_battle_play_agent.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/slot.h"
#include "core/device_config_manager.h"
#include "core/system_language.h"
#include "engine/device.h"
#include "engine/draw.h"
#include "engine/format.h"
#include "engine/main_thread.h"
#include "engine/motion.h"
#include "engine/random.h"
#include "engine/text_input.h"
#include "lobby/panel_holder.h"
#include "lobby/reward_ui.h"
#include "login/loading_packets.h"
#include "net/network_manager.h"
#include "net/session_manager.h"
#include "tables/item_tables.h"
#include "tests/backend/game_client.h"
#include "tests/date.h"
#include "tests/journeys/account_differences.h"
#include "tests/journeys/battle_screen.h"
#include "tests/journeys/tour.h"
#include "tests/tutorial/tutorial_player.h"
#include "ui/display_car_pack_card.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"
#include "ui/ui_popup_base.h"

using engine::Clock, engine::Device, engine::DragTarget, engine::Input, engine::Key, engine::PointerTarget;

namespace tests {

static constexpr Vector2 ScreenSizes[] = {{1080, 2340}, {1536, 2048}, {720, 1280}};

Wanderer::Wanderer(unsigned seed) : random_(seed), game_server_(folder_.At("accounts")), patch_server_(PatchFolder()) {
  engine::Random::Seed(seed);
  // Errors that the engine reports make a test fail. Here, ReportOnce replaces the usual listener for these errors,
  // since it also prints what the player did last.
  engine::ErrorReported.Clear();
  engine::ErrorReported.Add({this, [this](std::string fault) { ReportOnce("the engine caught: " + fault); }});
  Device::opener = "true";  // instead of a browser, links start the command `true`, which does nothing
  // The game begins at 10:00 Korean time. The day depends on the seed, so that the test covers many dates.
  const std::int64_t date = StartTime + seed % 2'000 * 86'400;
  Device::SetUnixTime(static_cast<double>(date));
  game_server_.Order(fmt::format("stand {}", date));
  Device::language = static_cast<int>(RandomBelow(2) ? SystemLanguage::Korean : SystemLanguage::English);
  Device::notch = RandomBelow(2) ? 0.05f : 0.f;
  Device::SetScreen(RandomElement(ScreenSizes));
  Device::development = RandomBelow(4) == 0;  // development builds also have a console
  // The order "begin" sets what new accounts have already completed: 0 for nothing, 65 for the tutorial, and 65533 for
  // the tutorial and the guides that explain pages.
  game_server_.Order("begin " + RandomElement(std::to_array<std::string>({"0", "65", "65533", "65533"})));
  game_server_.Order("chance " + std::to_string(seed));
  if (seed % 4 == 0)
    slow_connection_.emplace(
        game_server_, seed, RandomElement(std::to_array({ConstantDelay, ChangingDelay, PausingDelay})));
  patch_server_.SetGameServer(slow_connection_ ? slow_connection_->Address() : game_server_.Address());
  player_.emplace(patch_server_.VersionFileAddress());
}

void Wanderer::Play(int act_count, int lobby_returns_per_restart) {
  lobby_returns_per_restart_ = lobby_returns_per_restart;
  const double start = Clock::real;
  for (int i = 0; i < act_count; ++i) {
    Act();
    CheckGame();
  }
  engine::Log(fmt::format("The wanderer played for {:.0f} minutes", (Clock::real - start) / 60));
  engine::Log(fmt::format("and saw {}", fmt::join(seen_names_, ", ")));
}

// ---- what the player does ----

void Wanderer::Act() {
  // One time in four, the player acts before the answers to earlier requests have arrived.
  if (RandomBelow(4)) AwaitAnswers();
  const int random_percent = RandomBelow(100);  // decides what the player does
  if (random_percent < 2)
    DisturbServers();
  else if (random_percent < 3)
    ResizeScreen();
  else if (random_percent < 5)
    SuspendGame();
  else if (random_percent < 8)
    SendHelpfulOrder();
  else if (random_percent < 13)
    PressKey(RandomBelow(8) ? Key::Escape : Key::Tab);
  else if (random_percent < 16)
    RunFrames(10 * RandomFraction());
  else if (random_percent < 50 && Input::TakesText())
    TypeText();
  else if (!AdvanceTutorialOrBattle(random_percent))
    TouchOrDrag(random_percent);
}

// Continues the tutorial, a battle or matchmaking, if one of them is under way and `random_percent` is low enough.
// Otherwise, does nothing and returns false.
bool Wanderer::AdvanceTutorialOrBattle(int random_percent) {
  const bool is_in_battle{BattleManager::Current()};
  // If a popup or the console covers a battle, the player must close it before doing anything else. So the code below
  // neither follows the tutorial nor places cards, and the caller presses a button instead.
  const Ref<Console::DevConsole> console = Console::DevConsole::Instance;
  const bool is_covered = Popups().IsAnyOpen() || (console && console->_consoleCanvas->enabled());
  const bool must_close_cover = is_in_battle && is_covered && !TouchableWidgets().empty();
  if (random_percent < 60 && !must_close_cover && FollowTutorial()) return true;
  if (random_percent < 80 && !must_close_cover && is_in_battle) {
    if (RandomBelow(3))
      PlaceCard();
    else
      RunFrames(60 * RandomFraction());
    return true;
  }
  if (random_percent < 75 && Network().BattleMatchingID) {
    SendOrder("match");  // ends the wait for an opponent
    return true;
  }
  return false;
}

void Wanderer::TouchOrDrag(int random_percent) {
  const std::vector<TouchableWidget> widgets = TouchableWidgets();
  if (widgets.empty()) {
    TapAnywhere();
    return;
  }
  const TouchableWidget& widget = ChooseRarelyTouched(widgets);
  if (random_percent < 85)
    Press(widget);
  else
    Drag(widget, RandomBelow(2) ? RandomElement(widgets).point
                                : Vector2{Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()});
}

// Picks some widgets at random, and returns the one among them that was touched least often. So widgets that are seldom
// on the screen get their turn, too.
const TouchableWidget& Wanderer::ChooseRarelyTouched(const std::vector<TouchableWidget>& widgets) {
  const auto touch_count = [&](const TouchableWidget* widget) -> int& {
    std::string path = PathOf(*widget->object);
    // Without its digits, the path is the same for all entries of a list, so that they count as one widget.
    std::erase_if(path, [](char letter) { return letter >= '0' && letter <= '9'; });
    constexpr std::string_view PreferredButtons[] = {"Enter", "Take", "Menu", "Settings"};
    const std::string& name = widget->object->name;
    int initial_count = 0;  // a lower count makes the player touch the widget sooner
    if (name.starts_with("Close") || name == "GiveupButton")
      initial_count = 3;
    else if (std::ranges::count(PreferredButtons, name))
      initial_count = -3;
    return touch_counts_.try_emplace(path, initial_count).first->second;
  };
  const TouchableWidget* best = &RandomElement(widgets);
  for (size_t i = 0; i < widgets.size(); ++i)
    if (const TouchableWidget* other = &RandomElement(widgets); touch_count(other) < touch_count(best)) best = other;
  ++touch_count(best);
  return *best;
}

void Wanderer::Press(const TouchableWidget& widget) {
  const std::string path = PathOf(*widget.object);
  LogAct("presses " + path);
  if (path.find("CommonPopup/") != path.npos) has_answered_yes_ = path.ends_with("btn_2_ok");
  const int taps = RandomBelow(6) ? 1 : 2;
  for (int i = 0; i < taps; ++i) {
    ++allowed_popups_;
    Input::Press(widget.point);
    RunFrames(RandomElement(std::to_array({0.f, 0.01f, 0.01f, 0.01f, 1.f})));
    Input::Release(widget.point);
  }
  RunFrame();
}

// Touches a random point of a screen that has no widgets, and waits for a second. Some of these screens close when they
// are touched, others by themselves.
void Wanderer::TapAnywhere() {
  LogAct("taps anywhere");
  ++allowed_popups_;
  const Vector2 position{Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()};
  Input::Press(position);
  RunFrame();
  Input::Release(position);
  RunFrames(1);
}

void Wanderer::Drag(const TouchableWidget& widget, Vector2 to) {
  LogAct(fmt::format("drags {} to {:.0f}, {:.0f}", PathOf(*widget.object), to.x, to.y));
  ++allowed_popups_;
  Input::Press(widget.point);
  const int steps = 1 + RandomBelow(8);
  for (int i = 1; i <= steps; ++i) {
    RunFrame();
    Input::Move(widget.point + (to - widget.point) * (static_cast<float>(i) / static_cast<float>(steps)));
  }
  if (RandomBelow(2)) RunFrame();  // holds the finger still before releasing it
  Input::Release(to);
  RunFrame();
}

void Wanderer::TypeText() {
  // The first two texts are names.
  static const std::string texts[] = {"나그네", "Wanderer", "GIFT", "0", "99999999999", "-1", " ", "\n", "<size=9>",
      "<color", "😀", "'", std::string(300, 'W')};
  const bool types_name = RandomBelow(2);  // if true, a name replaces the field's old text
  // Names end with a number, because another player may already have the name without one.
  const std::string text = types_name ? texts[RandomBelow(2)] + std::to_string(RandomBelow(100)) : RandomElement(texts);
  if (types_name) {
    Input::KeyDown(Key::End);
    Input::KeyUp(Key::End);
    for (int i = 0; i < 100; ++i) Input::KeyDown(Key::Backspace);
    Input::KeyUp(Key::Backspace);
  }
  LogAct("types " + text);
  Input::Text(text);
  RunFrame();
  if (!types_name) {
    PressKey(RandomElement(std::to_array({Key::Enter, Key::Backspace, Key::Delete, Key::Left, Key::Home, Key::End})));
    return;
  }
  // Presses a widget that isn't a text field, since it may be the button that confirms the name. If this were left
  // to the next act, the player would usually change the name first.
  std::vector<TouchableWidget> widgets = TouchableWidgets();
  std::erase_if(widgets, [](const TouchableWidget& widget) { return bool(widget.object->Get<TextInput>()); });
  if (!widgets.empty()) Press(ChooseRarelyTouched(widgets));
}

static const char* KeyName(Key key) {
  switch (key) {
    case Key::Escape: return "Escape";
    case Key::Tab: return "Tab";
    default: return "another key";
  }
}

void Wanderer::PressKey(Key key) {
  has_answered_yes_ = has_answered_yes_ && key != Key::Escape;
  LogAct(KeyName(key));
  ++allowed_popups_;
  Input::KeyDown(key);
  RunFrame();
  Input::KeyUp(key);
  RunFrame();
}

// Does what the tutorial asks for. Random presses would never complete the tutorial's battle. Returns false if no
// tutorial is open.
bool Wanderer::FollowTutorial() {
  AdvanceServerClock();
  if (!DoNextTutorialStep()) return false;
  ++allowed_popups_;
  LogAct("does what the tutorial shows");
  return true;
}

// Drags a card from the hand to a cell of the player's own half of the field. Sometimes also turns on auto-play.
void Wanderer::PlaceCard() {
  const Ref<BattleUI> screen = Battle().battleUI;
  if (!screen) {  // the battle is still loading
    RunFrames(1);
    return;
  }
  if (RandomBelow(10) == 0 && !screen->object().GetInChildren<AutoBattlePlayAgent>()) {
    LogAct("lets auto-play place the cards");
    screen->object().AddChild("auto-play").Add<AutoBattlePlayAgent>();
  }
  List<const SceneObject*> cards, cells;
  for (const Ref<Slot>& slot : screen->UISlotList)
    if (slot->m_CardInfo.IsValid()) cards.push_back(&slot->object());
  for (const Ref<Slot>& slot : screen->UIWorldSlotList)
    if (slot->object().Shown() && !slot->IsEnemyBattleSlot()) cells.push_back(&slot->object());
  if (cards.empty() || cells.empty()) {
    RunFrames(1);
    return;
  }
  const SceneObject* card = RandomElement(cards);
  Drag({card, ScreenPosition(*card)}, ScreenPosition(*RandomElement(cells)));
}

// Gives the game server an order that brings the player something new, such as gifts, news, other players or a new day.
// `game_server --help` describes the orders.
void Wanderer::SendHelpfulOrder() {
  const std::string item = item_ids_.empty() ? "1" : std::to_string(RandomElement(item_ids_));
  const std::string orders[] = {"give " + item + " 1", "give " + item + " 1000", "mail " + item + " 3 선물 Gift",
      "bonus " + item + " 5 1000", "notice 공지 notice", "poster", "crowd 30", "finish", "step", "step", "step",
      "sold 101", "advance 90000", "give 21 3000", "give 21 -3000"};  // item 21: trophies
  SendOrder(RandomElement(orders));
  RunFrames(RandomFraction());
}

void Wanderer::SendOrder(const std::string& order) {
  LogAct("the game server: " + order);
  ++allowed_popups_;
  game_server_.Order(order);
}

void Wanderer::DisturbServers() {
  if (RandomBelow(4) == 0)
    DisturbPatchServer();
  else
    DisturbGameServer();
}

void Wanderer::DisturbPatchServer() {
  const std::string trouble = RandomElement(std::to_array({"fail", "stall", "cut", "corrupt"}));
  LogAct("the patch server: " + trouble);
  ++allowed_popups_;
  reproducible_run_.downloads_stall = trouble == "stall";
  if (!reproducible_run_.downloads_stall) patch_server_.SimulateTrouble(trouble);
  RunFrames(20 * RandomFraction());
  reproducible_run_.downloads_stall = false;
  patch_server_.SimulateTrouble("none");
}

// `game_server --help` describes the orders.
void Wanderer::DisturbGameServer() {
  const std::string second_address = "127.0.0.1:" + game_server_.Order("listen");
  const std::string orders[] = {"advance 3000", "advance 100000", "advance 9000000", "cut", "stall",
      "lose " + RecentRequestType(), "kick 0", "kick 5", "refuse 1000", "refuse 10000", "move " + second_address,
      "redirect " + second_address, "stay"};
  RunFrame();
  if (RandomBelow(10) == 0)
    SignInOnAnotherDevice();
  else
    SendOrder(RandomElement(orders));
  for (int i = RandomBelow(4); i > 0; --i) Act();  // up to 3 more acts, before the game notices the trouble
  RunFrames(20 * RandomFraction());
  for (const char* order : {"resume", "refuse 0", "lose 0/0"}) game_server_.Order(order);  // end the trouble
}

// Signs in to the player's account on another device, so that the game server signs out this one.
void Wanderer::SignInOnAnotherDevice() {
  const DeviceConfigManager& device = DeviceConfigManager::Instance();
  const std::string token = device.GetString("GuestToken", "");
  if (token.empty()) return;  // the player has no account yet
  LogAct("signs in on another device");
  ++allowed_popups_;
  GameClient(game_server_.port()).SignIn(AuthType::Guest, token, device.GetString("SubToken", ""));
}

// Returns the type of a recent request, such as "3/124", for the order "lose". After this order, the next request of
// this type gets no answer.
std::string Wanderer::RecentRequestType() {
  std::istringstream received(game_server_.Order("received"));
  const std::vector<std::string> requests{std::istream_iterator<std::string>(received), {}};
  return requests.empty() ? "0/0" : RandomElement(requests);
}

// Lets time pass without a frame, as if the phone had been locked or another program had been in front.
void Wanderer::SuspendGame() {
  const int seconds = RandomBelow(8) ? 1 + RandomBelow(150) : RandomElement(std::to_array({3'000, 100'000}));
  LogAct(fmt::format("puts the device away for {} seconds", seconds));
  ++allowed_popups_;
  Clock::real += seconds;
  has_slept_ = true;
  RunFrames(1);
}

// Changes the size of the screen, as if a foldable phone had been opened.
void Wanderer::ResizeScreen() {
  const Vector2 size = RandomElement(ScreenSizes);
  LogAct(fmt::format("sees {:.0f} x {:.0f} pixels", size.x, size.y));
  ++allowed_popups_;
  Device::SetScreen(size);
  engine::RequestRedraw();
  RunFrames(1);
}

void Wanderer::RunFrames(float seconds) {
  for (const double end = Clock::real + seconds; Clock::real < end;) RunFrame();
}

// Waits for the answers to all requests, but at most MaxTime. Then reduces allowed_popups_, because earlier touches and
// orders can hardly open popups any more.
void Wanderer::AwaitAnswers() {
  constexpr double MaxTime = 10;  // seconds; during a battle, there may always be a message on its way
  for (int i = 0; i < 3; ++i) RunFrame();
  for (const double end = Clock::real + MaxTime; slow_connection_ && slow_connection_->IsBusy() && Clock::real < end;)
    RunFrame();
  RunFrame();  // the game reads what has arrived
  // During a login or while a question is open, an earlier touch or order can still open one popup.
  const bool may_open_another = UI().currentUI == CurrentUIType::Login || !Popups().CommonPopupQueue.empty();
  allowed_popups_ = may_open_another ? std::min(allowed_popups_, 1) : 0;
}

void Wanderer::Restart() {
  LogAct("starts again");
  acts_in_dead_end_check_ = 0;
  reachable_paths_.clear();
  player_->program.End();
  player_->program.Start();
}

// ---- running and checking the game ----

void Wanderer::RunFrame() {
  AdvanceServerClock();
  // Most frames are short, some take up to a second.
  engine::RunFrame(RandomBelow(10) ? 0.01f + 0.1f * RandomFraction() : RandomFraction());
  // Stores the names of the visible objects, so that tools/wander can list the screens that never appeared. Only every
  // tenth frame does this, because it is slow.
  if (Clock::frame % 10 == 0) AddShownNames(SceneObject::Root(), seen_names_);
  CheckNewPopups();
}

// Reports popups that open over another popup although the player did nothing to open them. Each touch, key or order to
// the game server may open one popup. allowed_popups_ is the number of popups that may still open.
void Wanderer::CheckNewPopups() {
  Popups().IsAnyOpen();  // removes closed popups from the list
  std::set<std::string> open_popups;
  for (const Ref<UIPopupBase>& popup : Popups().PopupList) open_popups.insert(popup->object().name);
  std::string earlier_popup;  // any popup that was open before the new one; empty if there is none
  for (const std::string& popup : previous_popups_)
    if (open_popups.contains(popup)) earlier_popup = popup;
  for (const std::string& popup : open_popups) {
    if (previous_popups_.contains(popup)) continue;
    has_popup_opened_ = true;
    // The result of a battle opens by itself, even over a question (CommonPopup).
    const bool opens_by_itself =
        popup == "BattleResultPopup" && (earlier_popup.empty() || earlier_popup == "CommonPopup");
    if (!opens_by_itself) {
      if (allowed_popups_ > 0)
        --allowed_popups_;
      else if (!earlier_popup.empty())
        ReportOnce(fmt::format("nobody asked for {} over {}", popup, earlier_popup));
    }
    earlier_popup = popup;
  }
  previous_popups_ = std::move(open_popups);
}

// Advances the game server's clock by the time that has passed in the game since the last call.
void Wanderer::AdvanceServerClock() {
  const int seconds = static_cast<int>(Clock::real - server_advanced_until_);
  game_server_.Order(fmt::format("advance {}", seconds));
  server_advanced_until_ += seconds;
}

void Wanderer::CheckGame() {
  if (std::exchange(has_popup_opened_, false)) RunFrames(1);  // gives the player time to read the popup
  if (BattleManager::Current()) seen_names_.insert(fmt::format("battle {}", engine::NameOf(Network().BattleZoneType)));
  CheckTextSizes();
  CheckForDeadEnd();
  CheckAfterReturnToLobby();
  CheckBattle();
  // The game sets quit_requested when it wants to end: after an error, or because the player has answered "yes" to the
  // question whether to quit. After an error, the test always restarts the game. After a "yes", it restarts the game
  // one time in three, and lets the game run on in the other cases.
  if (std::exchange(Device::quit_requested, false) && (!has_answered_yes_ || RandomBelow(3) == 0)) Restart();
}

void Wanderer::CheckTextSizes() {
  for (const Canvas* canvas : Canvas::InOrder())
    engine::VisitVisibleComponents(*canvas, [&](Component& component, const engine::Look& look) {
      const auto* label = dynamic_cast<Label*>(&component);
      // The text in a text field may be too long, because it scrolls.
      if (!label || look.alpha <= 0 || component.object().GetInParent<TextInput>()) return;
      const Vector2 size = label->TextSize();
      if (size.x > look.area.width + 1 || size.y > look.area.height + 1)
        ReportOnce(fmt::format("no room for \"{}\" in {}", *label->text, PathOf(component.object())));
    });
}

static std::string ShownRewards() {
  std::string rewards;
  SceneObject::Root().EachInChildren<DisplayCarPackCard>([&](DisplayCarPackCard& reward) {
    if (reward.object().Shown()) rewards += fmt::format("{} {}, ", *reward.CardImage->sprite, *reward.CardCount->text);
  });
  return rewards;
}

// Reports a dead end, which is a screen that the player can't leave. The sign of a dead end is that the player could
// touch at most MaxWidgets different widgets during CheckLength acts.
void Wanderer::CheckForDeadEnd() {
  constexpr int CheckLength = 80;  // acts
  constexpr int MaxWidgets = 6;    // not 0, because Escape always opens the question whether to quit, which has buttons
  for (const TouchableWidget& widget : TouchableWidgets()) reachable_paths_.insert(PathOf(*widget.object));
  // Many rewards can follow each other, each on a screen with few widgets. So each new reward restarts the check.
  if (seen_rewards_.insert(ShownRewards()).second) {
    acts_in_dead_end_check_ = 0;
    reachable_paths_.clear();
  }
  if (++acts_in_dead_end_check_ < CheckLength) return;
  acts_in_dead_end_check_ = 0;
  const std::set<std::string> paths = std::exchange(reachable_paths_, {});
  if (paths.size() > MaxWidgets) {
    seen_rewards_.clear();  // rewards that were shown before may restart the check once more
    return;
  }
  ReportOnce(fmt::format("no way out of: {}", fmt::join(paths, ", ")));
  Restart();
}

static void CountObjects(const SceneObject& object, std::map<std::string, size_t>& counts) {
  ++counts[PathOf(object)];
  // Each popup keeps one motion, even while it is closed. This motion is no leak, so it is not counted.
  if (const Ref popup = object.Get<UIPopupBase>(); popup && popup->tw) --counts["motions"];
  for (const SceneObject* child : object.children()) CountObjects(*child, counts);
}

static std::string OwnerName(const engine::Object* owner) {
  if (!owner) return "nobody";  // the owner was destroyed
  const auto* component = dynamic_cast<const Component*>(owner);
  return component ? PathOf(component->object()) : typeid(*owner).name();
}

static void CountCallbacks(std::map<std::string, size_t>& counts) {
  std::map<const engine::Object*, size_t> counts_by_owner;
  for (const engine::StoredCallback* callback = engine::StoredCallback::last; callback; callback = callback->previous)
    ++counts_by_owner[callback->owner.get()];
  for (const auto& [owner, count] : counts_by_owner) {
    // Several owners can have the same name, such as the rows of a list. Only the highest count of a single owner is
    // stored. The sum would also grow when the list gets more rows, which is no leak.
    size_t& max_count = counts["callbacks of " + OwnerName(owner)];
    max_count = std::max(max_count, count);
  }
}

void Wanderer::CheckAfterReturnToLobby() {
  const bool is_in_lobby =
      UI().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading() && !Popups().IsAnyOpen();
  if (std::exchange(was_in_lobby_, is_in_lobby) || !is_in_lobby) return;
  if (item_ids_.empty()) GetSomeOfEverything();
  RunFrames(5);  // time for animations to end
  CompareWithServer();
  CheckForLeaks();
  if (RandomBelow(lobby_returns_per_restart_) == 0 && !Network().BattleMatchingID) CompareAfterRestart();
}

// Counts objects, callbacks, routines and motions at each return to the lobby. Reports a leak if one of these counts
// has reached a new maximum for the LeakGrowths-th time.
void Wanderer::CheckForLeaks() {
  std::map<std::string, size_t> counts{{"routines", engine::Routines::Count()}, {"motions", Motion::Count()}};
  CountObjects(SceneObject::Root(), counts);
  CountCallbacks(counts);
  for (const auto& [description, count] : counts) {
    constexpr int LeakGrowths = 8;  // fewer new maxima are normal, since closed screens stay in memory
    Growth& growth = growth_[description];
    if (count <= growth.max_count) continue;
    growth.max_count = count;
    if (++growth.times == LeakGrowths)
      ReportOnce(fmt::format("more after each return to the lobby: {}, now {}", description, count));
  }
}

// Compares the client's account with the server's account. Tries this several times, because the client adds some
// rewards, such as experience, only after it has shown them.
void Wanderer::CompareWithServer() {
  std::set<std::string> differences;
  for (int tries = 0; tries < 4; ++tries) {
    const bool is_idle = UI().LobbyUIPanelHolder && UI().LobbyUIPanelHolder->IsUncovered() &&
                         NetworkVeltrane::SessionManager::Instance().Login.IsSessionConnected();
    if (!is_idle || User().IsEnableRecvAttendanceCheckReward()) return;
    const auto account = backend::AccountStore(folder_.At("accounts")).Find(User().AccountUID);
    if (!account) return;
    differences = Differences(*account);
    if (differences.empty()) return;
    RunFrames(5);
  }
  for (const std::string& difference : differences) ReportOnce("the server's account differs: " + difference);
}

// Closes everything that covers the lobby. Returns false if something stays.
bool Wanderer::ClearLobby() {
  player_->program.WaitUntil([] { return false; }, 7);  // runs the game for 7 seconds, so that late messages arrive
  // Repeats this, because closing one popup can open the next one: the gifts of a season's first day only appear after
  // the popup that announces the season.
  for (int i = 0; i < 3; ++i) {
    if (!player_->ReturnToLobby()) return false;
    UI().LobbyUIPanelHolder->OnClick(PanelHolder::Home, true);
    if (!player_->CloseRewards() || !player_->CloseAutomaticPopups()) return false;
  }
  return player_->ReturnToLobby() && !User().IsEnableRecvAttendanceCheckReward();
}

// Compares what the lobby shows with what it shows after a restart.
void Wanderer::CompareAfterRestart() {
  // Gives up an unfinished battle. Otherwise the game would ask about it after the restart.
  NetworkVeltrane::SendZoneReEnterChecker(0);
  player_->WaitForAnswers();
  // For some time after a battle, the server holds back messages for the lobby. This order skips that time.
  game_server_.Order("advance 30");
  if (!ClearLobby() || player_->program.Shows("TutorialLobbyUI")) return;
  LogAct("looks at everything, starts again, and looks once more");
  const Snapshot before = VisitPages(*player_);
  if (before.contains("LobbyScene/AttendanceCheckUI/Board")) return;  // the gifts of a new day cover the pages
  player_->program.End();
  player_->program.Start();
  if (!player_->GetToStartPrompt() || !player_->Tap("TouchStartEventButton") || !player_->WaitForLobby() ||
      !ClearLobby()) {
    ReportOnce("no way back to the lobby");
    return;
  }
  const std::vector<std::string> differences = Differences(before, VisitPages(*player_));
  if (!differences.empty()) ReportOnce(fmt::format("a new start changes\n  {}", fmt::join(differences, "\n  ")));
}

// After sleep or late messages, a battle must be up to date within two seconds.
void Wanderer::CheckBattle() {
  const bool has_slept = std::exchange(has_slept_, false), has_late_messages = slow_connection_ && RandomBelow(10) == 0;
  if (!BattleManager::Current() || (!has_slept && !has_late_messages)) return;
  const Delay delay = slow_connection_ ? std::exchange(slow_connection_->delay, NoDelay) : NoDelay;
  AwaitAnswers();
  RunFrames(2);
  const bool shows_battle =
      BattleManager::Current() && !SceneChangeManager::Instance().loading && !UI().IsTutorial && !Popups().IsAnyOpen();
  if (shows_battle && LooksSameAfterReturn()) CompareBattleAfterRestart();
  if (slow_connection_) slow_connection_->delay = delay;
}

// Compares what a battle shows with what it shows after a restart. The server's clock stands still meanwhile.
void Wanderer::CompareBattleAfterRestart() {
  BattleUI& screen = *Battle().battleUI;
  screen.object().EachInChildren<AutoBattlePlayAgent>([](AutoBattlePlayAgent& agent) { agent.object().Destroy(); });
  screen.CloseNolloMenuUI();
  screen.CloseCardInfoTooltip();
  screen.CloseBattleRoundRecordUI();
  const auto shown_seconds = [] { return std::stoi(*Battle().battleUI->BattleTimeText->text); };
  const Snapshot before = ReadBattleScreen(*player_);
  const int old_seconds = shown_seconds();
  if (!LooksSameAfterReturn()) return;  // the fight has begun or ended while the screen was read
  LogAct("starts again during a battle");
  player_->program.End();
  player_->program.Start();
  const auto is_in_battle = [] {
    return BattleManager::Current() && Battle().m_eCurrentBattleState != BattleGameState::None;
  };
  if (!player_->GetToStartPrompt() || !player_->Tap("TouchStartEventButton") || !player_->Tap("CommonPopup/btn_2_ok") ||
      !player_->program.WaitUntil(is_in_battle)) {
    ReportOnce("no way back to the battle");
    return;
  }
  server_advanced_until_ = Clock::real;
  const std::vector<std::string> differences = Differences(before, ReadBattleScreen(*player_));
  if (!differences.empty())
    ReportOnce(fmt::format("a new start changes a battle\n  {}", fmt::join(differences, "\n  ")));
  // The server's clock only advances in whole seconds. And a slow connection, which pauses for up to 5 seconds, may
  // have held back the message that started the countdown.
  const int max_difference = slow_connection_ ? 7 : 3;
  if (std::abs(shown_seconds() - old_seconds) > max_difference)
    ReportOnce(fmt::format("a new start changes a battle's time from {} to {}", old_seconds, shown_seconds()));
}

void Wanderer::GetSomeOfEverything() {
  for (const auto& item : TBL::ITEMDATA_TABLE::RowsRef()) item_ids_.push_back(item->ItemID);
  for (const int item : item_ids_)
    if (item != static_cast<int>(UserItemType::SeasonPassTier))  // 1000 tiers would complete the season pass
      game_server_.Order(fmt::format("give {} 1000", item));
  for (const char* order :
      {"crowd 300", "poster", "finish", "step", "step", "step", "step", "coupon GIFT 1 100", "mail 1 100 선물 Gift"})
    game_server_.Order(order);
}

void Wanderer::LogAct(const std::string& act) {
  engine::Log("The wanderer: " + act);
  acts_.push_back(act);
}

void Wanderer::ReportOnce(const std::string& fault) {
  if (!reported_faults_.insert(fault).second) return;
  std::string last_acts;
  for (size_t i = acts_.size() - std::min<size_t>(acts_.size(), 10); i < acts_.size(); ++i)
    last_acts += "\n  " + acts_[i];
  ADD_FAILURE() << fault << "\nafter" << last_acts << "\n";
}

// Lets a player act at random, and fails if the game has a fault. Disabled because it takes long; tools/wander runs
// this test many times, each time with another seed.
TEST(Wanderer, DISABLED_FindsNothingWrong) {
  const auto setting = [](const char* variable, unsigned default_value) {
    const char* value = std::getenv(variable);
    return value ? static_cast<unsigned>(std::stoul(value)) : default_value;
  };
  Wanderer(setting("SEED", std::random_device{}())).Play(setting("ACTS", 500), setting("RETURNS", 40));
}

}  // namespace tests
