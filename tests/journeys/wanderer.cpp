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
#include "tests/date.h"
#include "tests/journeys/books.h"
#include "tests/journeys/tour.h"
#include "tests/tutorial/pupil.h"
#include "ui/display_car_pack_card.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"
#include "ui/ui_popup_base.h"

using engine::Clock, engine::Device, engine::DragTarget, engine::Input, engine::Key, engine::PointerTarget;

namespace tests {

static constexpr Vector2 Screens[] = {{1080, 2340}, {1536, 2048}, {720, 1280}};

Wanderer::Wanderer(unsigned seed) : chance_(seed), game_(folder_.At("accounts")), patches_(PackedFolder()) {
  engine::Random::Seed(seed);
  engine::reported.Clear();  // reported by Found instead, with the acts that led there
  engine::reported.Add({this, [this](std::string fault) { ReportFinding("the engine caught: " + fault); }});
  Device::opener = "true";  // a command that opens nothing
  // Plays at 10:00 in Korea, on any day of the next years. The clock goes on with the frames.
  const std::int64_t date = Date + seed % 2'000 * 86'400;
  Device::SetUnixTime(static_cast<double>(date));
  game_.Order(fmt::format("stand {}", date));
  Device::language = static_cast<int>(RandomBelow(2) ? SystemLanguage::Korean : SystemLanguage::English);
  Device::notch = RandomBelow(2) ? 0.05f : 0.f;
  Device::SetScreen(AnyOf(Screens));
  Device::development = RandomBelow(4) == 0;  // development builds also have a console
  game_.Order("begin " + AnyOf(std::to_array<std::string>({"0", "65", "65533", "65533"})));  // some are newcomers
  game_.Order("chance " + std::to_string(seed));
  if (seed % 4 == 0) line_.emplace(game_, seed, AnyOf(std::to_array({LongDelay, ChangingDelay, PausingDelay})));
  patches_.SetGameServer(line_ ? line_->Address() : game_.Address());
  player_.emplace(patches_.VersionFileAddress());
}

void Wanderer::Play(int acts, int returns) {
  returns_ = returns;
  const double began = Clock::real;
  for (int i = 0; i < acts; ++i) {
    Act();
    LookAround();
  }
  engine::Log(fmt::format("The wanderer played for {:.0f} minutes", (Clock::real - began) / 60));
  engine::Log(fmt::format("and saw {}", fmt::join(seen_names_, ", ")));
}

// ---- what the player does ----

void Wanderer::Act() {
  if (RandomBelow(4)) AwaitAnswers();  // otherwise the next act comes before the answer to the last one
  const int chance = RandomBelow(100);
  if (chance < 2) return DisturbServers();
  if (chance < 3) return HandleDevice();
  if (chance < 6) return GetPresent();
  if (chance < 12) return PressKey(RandomBelow(8) ? Key::Escape : Key::Tab);
  if (chance < 16) return Rest(10 * RandomFraction());
  if (chance < 50 && Input::TakesText()) return Type();
  const bool fights{BattleManager::Current()};
  // In a battle, a popup or the console on top must be answered before anything else can be done.
  const Ref<Console::DevConsole> console = Console::DevConsole::Instance;
  const bool is_covered = Popups().IsAnyOpen() || (console && console->_consoleCanvas->enabled());
  const bool is_asked = fights && is_covered && !TouchableWidgets().empty();
  if (chance < 60 && !is_asked && FollowLesson()) return;
  if (chance < 80 && !is_asked && fights) return RandomBelow(3) ? PlaceCard() : Rest(60 * RandomFraction());
  if (chance < 75 && Network().BattleMatchingID) return Order("match");  // ends the wait for an opponent
  const std::vector<Place> places = TouchableWidgets();
  if (places.empty()) return TapAnywhere();
  const Place& place = LeastKnown(places);
  if (chance < 85) return Press(place);
  Drag(place, RandomBelow(2) ? AnyOf(places).at
                             : Vector2{Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()});
}

// Draws as many times as there are places, and takes the one that was touched least, so that rare widgets get their
// turn. Widgets that lead on count as touched less often, and those that lead back as touched more often.
const Place& Wanderer::LeastKnown(const std::vector<Place>& places) {
  const auto known = [&](const Place* place) -> int& {
    std::string kind = PathOf(*place->object);
    std::erase_if(kind, [](char letter) { return letter >= '0' && letter <= '9'; });  // widgets of a row count as one
    constexpr std::string_view LeadOn[] = {"Enter", "Take", "Menu", "Settings"};
    const std::string& name = place->object->name;
    const int before = name.starts_with("Close") || name == "GiveupButton" ? 3
                       : std::ranges::count(LeadOn, name)                  ? -3
                                                                           : 0;
    return touch_counts_.try_emplace(kind, before).first->second;
  };
  const Place* best = &AnyOf(places);
  for (size_t i = 0; i < places.size(); ++i)
    if (const Place* other = &AnyOf(places); known(other) < known(best)) best = other;
  ++known(best);
  return *best;
}

void Wanderer::Press(const Place& place) {
  const std::string path = PathOf(*place.object);
  LogAct("presses " + path);
  if (path.find("CommonPopup/") != path.npos) confirmed_ = path.ends_with("btn_2_ok");
  const int taps = RandomBelow(6) ? 1 : 2;
  for (int i = 0; i < taps; ++i) {
    ++expected_popups_;
    Input::Press(place.at);
    Rest(AnyOf(std::to_array({0.f, 0.01f, 0.01f, 0.01f, 1.f})));
    Input::Release(place.at);
  }
  RunFrame();
}

// For screens without widgets: on some, a touch anywhere leads on; others only take their time.
void Wanderer::TapAnywhere() {
  LogAct("taps anywhere");
  ++expected_popups_;
  const Vector2 at{Device::screen.x * RandomFraction(), Device::screen.y * RandomFraction()};
  Input::Press(at);
  RunFrame();
  Input::Release(at);
  Rest(1);
}

void Wanderer::Drag(const Place& place, Vector2 to) {
  LogAct(fmt::format("drags {} to {:.0f}, {:.0f}", PathOf(*place.object), to.x, to.y));
  ++expected_popups_;
  Input::Press(place.at);
  const int steps = 1 + RandomBelow(8);
  for (int i = 1; i <= steps; ++i) {
    RunFrame();
    Input::Move(place.at + (to - place.at) * (static_cast<float>(i) / static_cast<float>(steps)));
  }
  if (RandomBelow(2)) RunFrame();  // holds still before letting go
  Input::Release(to);
  RunFrame();
}

void Wanderer::Type() {
  static const std::string texts[] = {"나그네", "Wanderer", "GIFT", "0", "99999999999", "-1", " ", "\n", "<size=9>",
      "<color", "😀", "'", std::string(300, 'W')};
  const bool name = RandomBelow(2);  // replaces the text with a name; otherwise adds any text to it
  const std::string text = name ? texts[RandomBelow(2)] + std::to_string(RandomBelow(100))
                                : AnyOf(texts);  // with a number, since names may be taken
  if (name) {
    Input::KeyDown(Key::End);
    Input::KeyUp(Key::End);
    for (int i = 0; i < 100; ++i) Input::KeyDown(Key::Backspace);
    Input::KeyUp(Key::Backspace);
  }
  LogAct("types " + text);
  Input::Text(text);
  RunFrame();
  if (!name)
    return PressKey(AnyOf(std::to_array({Key::Enter, Key::Backspace, Key::Delete, Key::Left, Key::Home, Key::End})));
  // Presses something right after a name: if the player typed on, hardly any name would be confirmed.
  std::vector<Place> places = TouchableWidgets();
  std::erase_if(places, [](const Place& place) { return bool(place.object->Get<TextInput>()); });
  if (!places.empty()) Press(LeastKnown(places));
}

void Wanderer::PressKey(Key key) {
  confirmed_ = confirmed_ && key != Key::Escape;
  LogAct(key == Key::Escape ? "Escape" : key == Key::Tab ? "Tab" : "another key");
  ++expected_popups_;
  Input::KeyDown(key);
  RunFrame();
  Input::KeyUp(key);
  RunFrame();
}

// Follows the tutorial now and then, because random presses never get through the first battle.
bool Wanderer::FollowLesson() {
  PassTime();
  if (!FollowsLesson()) return false;
  ++expected_popups_;
  LogAct("does what they are taught");
  return true;
}

// Drags a card from the hand to a cell of the player's own half.
void Wanderer::PlaceCard() {
  const Ref<BattleUI> screen = Battle().battleUI;
  if (!screen) return Rest(1);  // it is still loading
  if (RandomBelow(10) == 0 && !screen->object().GetInChildren<AutoBattlePlayAgent>()) {
    LogAct("plays as well as the game would");
    screen->object().AddChild("hand").Add<AutoBattlePlayAgent>();
  }
  List<const SceneObject*> cards, cells;
  for (const Ref<Slot>& slot : screen->UISlotList)
    if (slot->m_CardInfo.IsValid()) cards.push_back(&slot->object());
  for (const Ref<Slot>& slot : screen->UIWorldSlotList)
    if (slot->object().Shown() && !slot->IsEnemyBattleSlot()) cells.push_back(&slot->object());
  if (cards.empty() || cells.empty()) return Rest(1);
  const SceneObject* card = AnyOf(cards);
  Drag({card, OnScreen(*card)}, OnScreen(*AnyOf(cells)));
}

// Orders that bring gifts, news and other players, or that finish what would take the player long.
void Wanderer::GetPresent() {
  const std::string item = items_.empty() ? "1" : std::to_string(AnyOf(items_));
  const std::string orders[] = {"give " + item + " 1", "give " + item + " 1000", "mail " + item + " 3 선물 Gift",
      "bonus " + item + " 5 1000", "notice 공지 notice", "poster", "crowd 30", "finish", "step", "step", "step",
      "sold 101", "advance 90000", "give 21 3000", "give 21 -3000"};  // 21 stands for trophies
  Order(AnyOf(orders));
  Rest(RandomFraction());
}

void Wanderer::Order(const std::string& order) {
  LogAct("the game server: " + order);
  ++expected_popups_;
  game_.Order(order);
}

void Wanderer::DisturbServers() {
  if (RandomBelow(4) == 0) {
    const std::string trouble = AnyOf(std::to_array({"fail", "stall", "cut", "corrupt"}));
    LogAct("the patch server: " + trouble);
    ++expected_popups_;
    steady_.downloads_stall = trouble == "stall";
    if (!steady_.downloads_stall) patches_.SimulateTrouble(trouble);
    Rest(20 * RandomFraction());
    steady_.downloads_stall = false;
    return patches_.SimulateTrouble("none");
  }
  const std::string other = "127.0.0.1:" + game_.Order("listen");
  const std::string orders[] = {"advance 3000", "advance 100000", "advance 9000000", "cut", "stall",
      "lose " + RecentRequest(), "kick 0", "kick 5", "refuse 1000", "refuse 10000", "move " + other,
      "redirect " + other, "stay"};
  RunFrame();
  Order(AnyOf(orders));
  for (int i = RandomBelow(4); i > 0; --i) Act();  // before the game notices the trouble
  Rest(20 * RandomFraction());
  for (const char* end : {"resume", "refuse 0", "lose 0/0"}) game_.Order(end);
}

// One of the latest requests as "MAIN/SUB", the form that orders use.
std::string Wanderer::RecentRequest() {
  std::istringstream all(game_.Order("received"));
  const std::vector<std::string> requests{std::istream_iterator<std::string>(all), {}};
  return requests.empty() ? "0/0" : AnyOf(requests);
}

// Changes the screen's size, as when a phone is unfolded, or puts the device away for a while.
void Wanderer::HandleDevice() {
  ++expected_popups_;
  if (RandomBelow(2)) {
    const int seconds = AnyOf(std::to_array({60, 3'000, 100'000}));
    LogAct(fmt::format("puts the device away for {} seconds", seconds));
    Clock::real += seconds;
  } else {
    const Vector2 size = AnyOf(Screens);
    LogAct(fmt::format("sees {:.0f} x {:.0f} pixels", size.x, size.y));
    Device::SetScreen(size);
    engine::Redraw();
  }
  Rest(1);
}

void Wanderer::Rest(float seconds) {
  for (const double end = Clock::real + seconds; Clock::real < end;) RunFrame();
}

// Waits for the answers to all requests. Afterwards none of them may open a popup any more, except one while a login or
// a queue of questions goes on.
void Wanderer::AwaitAnswers() {
  constexpr double Most = 10;  // seconds; the messages of a battle never stop
  for (int i = 0; i < 3; ++i) RunFrame();
  for (const double end = Clock::real + Most; line_ && line_->IsBusy() && Clock::real < end;) RunFrame();
  RunFrame();  // the game reads what has arrived
  const bool waits =
      UI().currentUI == CurrentUIType::Login || !Popups().Questions.empty();  // questions open one after the other
  expected_popups_ = waits ? std::min(expected_popups_, 1) : 0;
}

void Wanderer::StartAgain() {
  LogAct("starts again");
  acts_since_search_ = 0;
  reachable_paths_.clear();
  player_->program.End();
  player_->program.Start();
}

// ---- what the player checks ----

// Most frames are short, some take up to a second. No popup may open over another one without a touch or an order that
// asked for it, and each of these asks for one popup at most.
void Wanderer::RunFrame() {
  PassTime();
  engine::RunFrame(RandomBelow(10) ? 0.01f + 0.1f * RandomFraction() : RandomFraction());
  // For tools/wander, which lists the screens that nobody saw. Not in each frame, because it walks through all objects.
  if (Clock::frame % 10 == 0) Recognize(SceneObject::Root(), seen_names_);
  Popups().IsAnyOpen();  // removes closed popups from the list
  std::set<std::string> open;
  for (const Ref<UIPopupBase>& popup : Popups().PopupList) open.insert(popup->object().name);
  std::string below;
  for (const std::string& popup : popups_)
    if (open.contains(popup)) below = popup;
  for (const std::string& popup : open) {
    if (popups_.contains(popup)) continue;
    opened_ = true;
    // A battle opens its result by itself, also below a question.
    const bool by_itself = popup == "BattleResultPopup" && (below.empty() || below == "CommonPopup");
    if (expected_popups_ > 0 && !by_itself)
      --expected_popups_;
    else if (!below.empty() && !by_itself)
      ReportFinding(fmt::format("nobody asked for {} over {}", popup, below));
    below = popup;
  }
  popups_ = std::move(open);
}

// Moves the game server's clock on as far as the game's, so that battles go on.
void Wanderer::PassTime() {
  const int passed = static_cast<int>(Clock::real - server_time_);
  game_.Order(fmt::format("advance {}", passed));
  server_time_ += passed;
}

void Wanderer::LookAround() {
  if (std::exchange(opened_, false)) Rest(1);  // time to read the popup
  if (BattleManager::Current()) seen_names_.insert(fmt::format("battle {}", engine::NameOf(Network().BattleZoneType)));
  LookAtTexts();
  LookForDeadEnds();
  LookForLeaks();
  // After a notice that ends the game, it always starts again. After a question, the player may also decide to go on.
  if (std::exchange(Device::quit_requested, false) && (!confirmed_ || RandomBelow(3) == 0)) StartAgain();
}

void Wanderer::LookAtTexts() {
  for (const Canvas* canvas : Canvas::InOrder())
    engine::Walk(*canvas, [&](Component& one, const engine::Look& look) {
      const auto* label = dynamic_cast<Label*>(&one);
      if (!label || look.alpha <= 0 || one.object().GetInParent<TextInput>()) return;  // text inputs scroll
      const Vector2 text = label->TextSize();
      if (text.x > look.area.width + 1 || text.y > look.area.height + 1)
        ReportFinding(fmt::format("no room for \"{}\" in {}", *label->text, PathOf(one.object())));
    });
}

// The rewards that the screen shows.
static std::string ShownRewards() {
  std::string gifts;
  SceneObject::Root().EachInChildren<DisplayCarPackCard>([&](DisplayCarPackCard& one) {
    if (one.object().Shown()) gifts += fmt::format("{} {}, ", *one.CardImage->sprite, *one.CardCount->text);
  });
  return gifts;
}

// Finds dead ends, where many acts in a row reach only a few widgets. These few may be those of the question whether to
// quit, which is no way out. Rewards that open one after the other are no dead end.
void Wanderer::LookForDeadEnds() {
  constexpr int Patience = 80, Few = 6;
  for (const Place& place : TouchableWidgets()) reachable_paths_.insert(PathOf(*place.object));
  if (seen_rewards_.insert(ShownRewards()).second) {
    acts_since_search_ = 0;
    reachable_paths_.clear();
  }
  if (++acts_since_search_ < Patience) return;
  acts_since_search_ = 0;
  const std::set<std::string> met = std::exchange(reachable_paths_, {});
  if (met.size() > Few) return seen_rewards_.clear();
  ReportFinding(fmt::format("no way out of: {}", fmt::join(met, ", ")));
  StartAgain();
}

static void Count(const SceneObject& object, std::map<std::string, size_t>& all) {
  ++all[PathOf(object)];
  if (const Ref popup = object.Get<UIPopupBase>(); popup && popup->tw) --all["motions"];  // kept to close the popup
  for (const SceneObject* child : object.children()) Count(*child, all);
}

// Adds the number of callbacks by the path of their owner. For owners with the same path it is the highest number, not
// the sum, since new widgets bring callbacks of their own. Callbacks of destroyed owners count as "nobody".
static void CountCallbacks(std::map<std::string, size_t>& all) {
  std::map<const engine::Object*, size_t> of_owner;
  for (const engine::StoredCallback* one = engine::StoredCallback::last; one; one = one->previous)
    ++of_owner[one->owner.get()];
  for (const auto& [owner, count] : of_owner) {
    const auto* component = dynamic_cast<const Component*>(owner);
    const std::string whose = component ? PathOf(component->object()) : owner ? typeid(*owner).name() : "nobody";
    size_t& most = all["callbacks of " + whose];
    most = std::max(most, count);
  }
}

// Finds leaks. What a screen keeps for its next opening is complete after a few returns; leaks grow with each return.
void Wanderer::LookForLeaks() {
  const bool home =
      UI().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading() && !Popups().IsAnyOpen();
  if (std::exchange(was_home_, home) || !home) return;
  if (items_.empty()) GetSomeOfEverything();
  Rest(5);  // until animations have ended
  CompareWithServer();
  std::map<std::string, size_t> all{{"routines", engine::Routines::Count()}, {"motions", Motion::Count()}};
  Count(SceneObject::Root(), all);
  CountCallbacks(all);
  for (const auto& [what, count] : all) {
    constexpr int Enough = 8;
    Growth& growth = growth_[what];
    if (count <= growth.most) continue;
    growth.most = count;
    if (++growth.times == Enough)
      ReportFinding(fmt::format("more after each return to the lobby: {}, now {}", what, count));
  }
  if (RandomBelow(returns_) == 0 && !Network().BattleMatchingID) CompareAfterRestart();
}

// Tries several times, because rewards that fly to the player or wait to be opened are added later.
void Wanderer::CompareWithServer() {
  std::set<std::string> differences;
  for (int tries = 0; tries < 4; ++tries, Rest(5)) {
    const bool rests = UI().LobbyUIPanelHolder && UI().LobbyUIPanelHolder->IsUncovered() &&
                       NetworkVeltrane::SessionManager::Instance().Login.IsSessionConnected();
    if (!rests || !UI().LobbyRewardItemList.empty() || User().IsEnableRecvAttendanceCheckReward()) return;
    const auto account = backend::AccountStore(folder_.At("accounts")).Find(User().AccountUID);
    if (!account) return;
    differences = Differences(*account);
    if (differences.empty()) return;
  }
  for (const std::string& one : differences) ReportFinding("the server's books differ: " + one);
}

// Compares what the lobby shows with what it shows after a restart.
void Wanderer::CompareAfterRestart() {
  const auto rests = [this] {
    player_->program.Until([] { return false; }, 7);  // until the server has told what changed with time
    for (int i = 0; i < 3; ++i) {                     // a new season opens before the gifts of its first day
      if (!player_->GoesHome()) return false;
      UI().LobbyUIPanelHolder->OnClick(PanelHolder::Home, true);
      if (!player_->ClosesRewards() || !player_->ClosesFirstDayPopups()) return false;
    }
    return player_->GoesHome() && !User().IsEnableRecvAttendanceCheckReward();
  };
  NetworkVeltrane::SendZoneReEnterChecker(0);  // gives up an unfinished battle, which a restart would ask about
  player_->ReceivesAnswers();
  game_.Order("advance 30");  // after a battle, the server waits a while before it sends news to the lobby
  if (!rests() || player_->program.Shows("TutorialLobbyUI")) return;
  LogAct("looks at everything, starts again, and looks once more");
  const Sight before = Tour(*player_);
  if (before.contains("LobbyScene/AttendanceCheckUI/Board")) return;  // a new day has begun meanwhile
  player_->program.End();
  player_->program.Start();
  if (!player_->GetsToPrompt() || !player_->Tap("TouchStartEventButton") || !player_->GetsToLobby() || !rests())
    return ReportFinding("no way back to the lobby");
  const std::vector<std::string> differences = Differences(before, Tour(*player_));
  if (!differences.empty()) ReportFinding(fmt::format("a new start changes\n  {}", fmt::join(differences, "\n  ")));
}

void Wanderer::GetSomeOfEverything() {
  for (const auto& item : TBL::ITEMDATA_TABLE::RowsRef()) items_.push_back(item->ItemID);
  for (const int item : items_)
    if (item != static_cast<int>(UserItemType::SeasonPassTier))  // otherwise the season pass would be complete
      game_.Order(fmt::format("give {} 1000", item));
  for (const char* order :
      {"crowd 300", "poster", "finish", "step", "step", "step", "step", "coupon GIFT 1 100", "mail 1 100 선물 Gift"})
    game_.Order(order);
}

void Wanderer::LogAct(const std::string& act) {
  engine::Log("The wanderer: " + act);
  acts_.push_back(act);
}

void Wanderer::ReportFinding(const std::string& fault) {
  if (!found_.insert(fault).second) return;
  std::string before;
  for (size_t i = acts_.size() - std::min<size_t>(acts_.size(), 10); i < acts_.size(); ++i) before += "\n  " + acts_[i];
  ADD_FAILURE() << fault << "\nafter" << before << "\n";
}

// Plays one game; tools/wander runs many of them.
TEST(Wanderer, DISABLED_FindsNothingWrong) {
  const auto given = [](const char* name, unsigned otherwise) {
    const char* value = std::getenv(name);
    return value ? static_cast<unsigned>(std::stoul(value)) : otherwise;
  };
  Wanderer(given("SEED", std::random_device{}())).Play(given("ACTS", 500), given("RETURNS", 40));
}

}  // namespace tests
