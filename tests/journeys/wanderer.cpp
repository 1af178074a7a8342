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
#include "engine/answers.h"
#include "engine/device.h"
#include "engine/draw.h"
#include "engine/format.h"
#include "engine/motion.h"
#include "engine/phases.h"
#include "engine/random.h"
#include "engine/text_input.h"
#include "lobby/panel_holder.h"
#include "lobby/reward_ui.h"
#include "login/loading_packets.h"
#include "net/network_manager.h"
#include "net/session_manager.h"
#include "tables/item_tables.h"
#include "tests/journeys/books.h"
#include "tests/journeys/steady.h"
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
  engine::reported.Clear();  // here they come with what was done before
  engine::reported.Add({this, [this](std::string fault) { Found("the engine caught: " + fault); }});
  Device::opener = "true";  // opens nothing
  // On any day of the next years, at ten o'clock in Korea, and the clock goes on with the frames.
  const std::int64_t date = Steady::Date + seed % 2'000 * 86'400;
  Device::SetUnixTime(static_cast<double>(date));
  game_.Order(fmt::format("stand {}", date));
  Device::language = static_cast<int>(Number(2) ? SystemLanguage::Korean : SystemLanguage::English);
  Device::notch = Number(2) ? 0.05f : 0.f;
  Device::SetScreen(AnyOf(Screens));
  Device::development = Number(4) == 0;                                                      // has a console, too
  game_.Order("begin " + AnyOf(std::to_array<std::string>({"0", "65", "65533", "65533"})));  // some know nothing yet
  game_.Order("chance " + std::to_string(seed));
  if (seed % 4 == 0) line_.emplace(game_, seed, AnyOf(std::to_array({LongDelay, ChangingDelay, PausingDelay})));
  patches_.SetGameServer(line_ ? line_->Address() : game_.Address());
  player_.emplace(patches_.VersionFileAddress());
  engine::Answers::await_all = [this] { AwaitServers(); };
}

Wanderer::~Wanderer() { engine::Answers::await_all = nullptr; }

void Wanderer::Play(int acts, int returns) {
  returns_ = returns;
  const double began = Clock::real;
  for (int i = 0; i < acts; ++i) {
    Act();
    LookAround();
  }
  engine::Log(fmt::format("The wanderer played for {:.0f} minutes", (Clock::real - began) / 60));
  engine::Log(fmt::format("and saw {}", fmt::join(seen_, ", ")));
}

// ---- what they do ----

void Wanderer::Act() {
  if (Number(4)) Settle();  // else the next act comes before what the last one asked for
  const int chance = Number(100);
  if (chance < 2) return DisturbServers();
  if (chance < 3) return HandleDevice();
  if (chance < 6) return GetPresent();
  if (chance < 12) return Hit(Number(8) ? Key::Escape : Key::Tab);
  if (chance < 16) return Rest(10 * Part());
  if (chance < 50 && Input::TakesText()) return Type();
  const bool fights{BattleManager::Current()};
  // And can do nothing else until they answer.
  const Ref<Console::DevConsole> console = Console::DevConsole::Instance;
  const bool is_covered = Popups().IsAnyOpen() || (console && console->_consoleCanvas->enabled());
  const bool is_asked = fights && is_covered && !InReach().empty();
  if (chance < 60 && !is_asked && Learn()) return;
  if (chance < 80 && !is_asked && fights) return Number(3) ? PlaceCard() : Rest(60 * Part());
  if (chance < 75 && Network().BattleMatchingID) return Order("match");  // in any room
  const std::vector<Place> places = InReach();
  if (places.empty()) return TapAnywhere();
  const Place& place = LeastKnown(places);
  if (chance < 85) return Press(place);
  Drag(place, Number(2) ? AnyOf(places).at : Vector2{Device::screen.x * Part(), Device::screen.y * Part()});
}

// Of most: so that rare ones get their turn, and none is left out. Who enters sees more than who leaves.
const Place& Wanderer::LeastKnown(const std::vector<Place>& places) {
  const auto known = [&](const Place* place) -> int& {
    std::string kind = PathOf(*place->object);
    std::erase_if(kind, [](char letter) { return letter >= '0' && letter <= '9'; });  // those of a row are alike
    constexpr std::string_view LeadOn[] = {"Enter", "Take", "Menu", "Settings"};
    const std::string& name = place->object->name;
    const int before = name.starts_with("Close") || name == "GiveupButton" ? 3
                       : std::ranges::count(LeadOn, name)                  ? -3
                                                                           : 0;
    return touched_.try_emplace(kind, before).first->second;
  };
  const Place* best = &AnyOf(places);
  for (size_t i = 0; i < places.size(); ++i)
    if (const Place* other = &AnyOf(places); known(other) < known(best)) best = other;
  ++known(best);
  return *best;
}

void Wanderer::Press(const Place& place) {
  const std::string path = PathOf(*place.object);
  Note("presses " + path);
  if (path.find("CommonPopup/") != path.npos) chose_ = path.ends_with("btn_2_ok");
  const int taps = Number(6) ? 1 : 2;
  for (int i = 0; i < taps; ++i) {
    ++asked_;
    Input::Press(place.at);
    Rest(AnyOf(std::to_array({0.f, 0.01f, 0.01f, 0.01f, 1.f})));
    Input::Release(place.at);
  }
  RunFrame();
}

// Some screens show nothing to press, and a touch leads on. Others take their time.
void Wanderer::TapAnywhere() {
  Note("taps anywhere");
  ++asked_;
  const Vector2 at{Device::screen.x * Part(), Device::screen.y * Part()};
  Input::Press(at);
  RunFrame();
  Input::Release(at);
  Rest(1);
}

void Wanderer::Drag(const Place& place, Vector2 to) {
  Note(fmt::format("drags {} to {:.0f}, {:.0f}", PathOf(*place.object), to.x, to.y));
  ++asked_;
  Input::Press(place.at);
  const int steps = 1 + Number(8);
  for (int i = 1; i <= steps; ++i) {
    RunFrame();
    Input::Move(place.at + (to - place.at) * (static_cast<float>(i) / static_cast<float>(steps)));
  }
  if (Number(2)) RunFrame();  // and rests before letting go
  Input::Release(to);
  RunFrame();
}

void Wanderer::Type() {
  static const std::string texts[] = {"나그네", "Wanderer", "GIFT", "0", "99999999999", "-1", " ", "\n", "<size=9>",
      "<color", "😀", "'", std::string(300, 'W')};
  const bool name = Number(2);  // in place of what is there; else anything, behind it
  const std::string text =
      name ? texts[Number(2)] + std::to_string(Number(100)) : AnyOf(texts);  // none is taken for long
  if (name) {
    Input::KeyDown(Key::End), Input::KeyUp(Key::End);
    for (int i = 0; i < 100; ++i) Input::KeyDown(Key::Backspace);
    Input::KeyUp(Key::Backspace);
  }
  Note("types " + text);
  Input::Text(text);
  RunFrame();
  if (!name)
    return Hit(AnyOf(std::to_array({Key::Enter, Key::Backspace, Key::Delete, Key::Left, Key::Home, Key::End})));
  // A name is what they came for: who typed over it would hardly ever get one.
  std::vector<Place> places = InReach();
  std::erase_if(places, [](const Place& place) { return bool(place.object->Get<TextInput>()); });
  if (!places.empty()) Press(LeastKnown(places));
}

void Wanderer::Hit(Key key) {
  chose_ = chose_ && key != Key::Escape;
  Note(key == Key::Escape ? "Escape" : key == Key::Tab ? "Tab" : "another key");
  ++asked_;
  Input::KeyDown(key);
  RunFrame();
  Input::KeyUp(key);
  RunFrame();
}

// Sees what a newcomer is shown, now and then: who only presses anywhere never gets through the first battle.
bool Wanderer::Learn() {
  PassTime();
  if (!FollowsLesson()) return false;
  ++asked_;
  Note("does what they are taught");
  return true;
}

// From the hand into the own half, as all who want to win.
void Wanderer::PlaceCard() {
  const Ref<BattleUI> screen = Battle().battleUI;
  if (!screen) return Rest(1);  // it is still loading
  if (Number(10) == 0 && !screen->object().GetInChildren<AutoBattlePlayAgent>()) {
    Note("plays as well as the game would");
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

// What operators and other players do for them, and what they would have done themselves with more patience.
void Wanderer::GetPresent() {
  const std::string item = items_.empty() ? "1" : std::to_string(AnyOf(items_));
  const std::string orders[] = {"give " + item + " 1", "give " + item + " 1000", "mail " + item + " 3 선물 Gift",
      "bonus " + item + " 5 1000", "notice 공지 notice", "poster", "crowd 30", "finish", "step", "step", "step",
      "sold 101", "advance 90000", "give 21 3000", "give 21 -3000"};  // trophies
  Order(AnyOf(orders));
  Rest(Part());
}

void Wanderer::Order(const std::string& order) {
  Note("the game server: " + order);
  ++asked_;
  game_.Order(order);
}

void Wanderer::DisturbServers() {
  if (Number(4) == 0) {
    const std::string trouble = AnyOf(std::to_array({"fail", "stall", "cut", "corrupt"}));
    Note("the patch server: " + trouble);
    ++asked_;
    patches_.Trouble(trouble);
    stalls_ = trouble == "stall", stalled_ = stalled_ || stalls_;
    Rest(20 * Part());
    stalls_ = false;
    return patches_.Trouble("none");
  }
  const std::string other = "127.0.0.1:" + game_.Order("listen");
  const std::string orders[] = {"advance 3000", "advance 100000", "advance 9000000", "cut", "stall", "lose " + Asked(),
      "kick 0", "kick 5", "refuse 1000", "refuse 10000", "move " + other, "redirect " + other, "stay"};
  RunFrame();
  Order(AnyOf(orders));
  for (int i = Number(4); i > 0; --i) Act();  // before they notice
  Rest(20 * Part());
  for (const char* end : {"resume", "refuse 0", "lose 0/0"}) game_.Order(end);
}

// One of the latest requests, as the orders name it.
std::string Wanderer::Asked() {
  std::istringstream all(game_.Order("received"));
  const std::vector<std::string> requests{std::istream_iterator<std::string>(all), {}};
  return requests.empty() ? "0/0" : AnyOf(requests);
}

// Folds or unfolds it, as a phone or a window, or puts it away for a while.
void Wanderer::HandleDevice() {
  ++asked_;
  if (Number(2)) {
    const int seconds = AnyOf(std::to_array({60, 3'000, 100'000}));
    Note(fmt::format("puts the device away for {} seconds", seconds));
    Clock::real += seconds;
  } else {
    const Vector2 size = AnyOf(Screens);
    Note(fmt::format("sees {:.0f} x {:.0f} pixels", size.x, size.y));
    Device::SetScreen(size), engine::Redraw();
  }
  Rest(1);
}

void Wanderer::Rest(float seconds) {
  for (const double end = Clock::real + seconds; Clock::real < end;) RunFrame();
}

// Until what was asked for has come. A login, which is one thing, takes longer.
void Wanderer::Settle() {
  constexpr double Most = 10;  // seconds: a battle is never silent
  for (int i = 0; i < 3; ++i) RunFrame();
  for (const double end = Clock::real + Most; line_ && line_->IsBusy() && Clock::real < end;) RunFrame();
  RunFrame();  // the game reads what has come
  const bool waits =
      UI().currentUI == CurrentUIType::Login || !Popups().Questions.empty();  // until the last one closes
  asked_ = waits ? std::min(asked_, 1) : 0;
}

void Wanderer::StartAgain() {
  Note("starts again");
  tries_ = 0, met_.clear();
  player_->program.End();
  player_->program.Start();
}

// ---- what they see ----

// Most frames are short, some take up to a second. Nothing opens over a popup unless somebody asks for it, and one
// touch asks for one.
void Wanderer::RunFrame() {
  PassTime();
  engine::RunFrame(Number(10) ? 0.01f + 0.1f * Part() : Part());
  // For tools/wander, which tells what nobody has seen. It looks at everything, so not at each frame.
  if (Clock::frame % 10 == 0) Recognize(SceneObject::Root(), seen_);
  Popups().IsAnyOpen();  // forgets those that are gone
  std::set<std::string> open;
  for (const Ref<UIPopupBase>& popup : Popups().PopupList) open.insert(popup->object().name);
  std::string below;
  for (const std::string& popup : popups_)
    if (open.contains(popup)) below = popup;
  for (const std::string& popup : open) {
    if (popups_.contains(popup)) continue;
    opened_ = true;
    // Which a battle brings, and below a question.
    const bool by_itself = popup == "BattleResultPopup" && (below.empty() || below == "CommonPopup");
    if (asked_ > 0 && !by_itself)
      --asked_;
    else if (!below.empty() && !by_itself)
      Found(fmt::format("nobody asked for {} over {}", popup, below));
    below = popup;
  }
  popups_ = std::move(open);
}

// In each frame, whoever runs it: they have answered before the game goes on, so that the same seed does the same
// again.
void Wanderer::AwaitServers() {
  engine::RunSockets(0);  // what waits behind another message leaves
  game_.Answers();
  do engine::RunTransfers(20);
  while (engine::TransfersOpen() && !stalled_);
  stalled_ = stalls_ || (stalled_ && engine::TransfersOpen());
}

// The game server's time passes as the game's does: battles go on.
void Wanderer::PassTime() {
  const int passed = static_cast<int>(Clock::real - told_);
  game_.Order(fmt::format("advance {}", passed)), told_ += passed;
}

void Wanderer::LookAround() {
  if (std::exchange(opened_, false)) Rest(1);  // and read it
  if (BattleManager::Current()) seen_.insert(fmt::format("battle {}", engine::NameOf(Network().BattleZoneType)));
  LookAtTexts();
  LookForTheWayOut();
  LookForLeftovers();
  // Who was asked may think better of it; a notice that ends the game leaves no choice.
  if (std::exchange(Device::quits, false) && (!chose_ || Number(3) == 0)) StartAgain();
}

void Wanderer::LookAtTexts() {
  for (const Canvas* canvas : Canvas::InOrder())
    engine::Walk(*canvas, [&](Component& one, const engine::Look& look) {
      const auto* label = dynamic_cast<Label*>(&one);
      if (!label || look.alpha <= 0 || one.object().GetInParent<TextInput>()) return;  // what is typed scrolls
      const Vector2 text = label->TextSize();
      if (text.x > look.area.width + 1 || text.y > look.area.height + 1)
        Found(fmt::format("no room for \"{}\" in {}", *label->text, PathOf(one.object())));
    });
}

// What is handed over, as it lies there.
static std::string Gifts() {
  std::string gifts;
  SceneObject::Root().EachInChildren<DisplayCarPackCard>([&](DisplayCarPackCard& one) {
    if (one.object().Shown()) gifts += fmt::format("{} {}, ", *one.CardImage->sprite, *one.CardCount->text);
  });
  return gifts;
}

// Who gets anywhere meets more than a few widgets in so many acts, also if those of the question whether to quit count.
// To quit is no way out. A long row of gifts leads on as long as new ones come.
void Wanderer::LookForTheWayOut() {
  constexpr int Patience = 80, Few = 6;
  for (const Place& place : InReach()) met_.insert(PathOf(*place.object));
  if (gifts_.insert(Gifts()).second) tries_ = 0, met_.clear();
  if (++tries_ < Patience) return;
  tries_ = 0;
  const std::set<std::string> met = std::exchange(met_, {});
  if (met.size() > Few) return gifts_.clear();
  Found(fmt::format("no way out of: {}", fmt::join(met, ", ")));
  StartAgain();
}

static void Count(const SceneObject& object, std::map<std::string, size_t>& all) {
  ++all[PathOf(object)];
  if (const Ref popup = object.Get<UIPopupBase>(); popup && popup->tw) --all["motions"];  // will close it: kept, too
  for (const SceneObject* child : object.children()) Count(*child, all);
}

// The most that one owner keeps, by its path: new widgets bring theirs. Those of the dead are nobody's, too.
static void CountCallbacks(std::map<std::string, size_t>& all) {
  std::map<const engine::Object*, size_t> of_owner;
  for (const engine::Kept* one = engine::Kept::last; one; one = one->before) ++of_owner[one->owner.get()];
  for (const auto& [owner, count] : of_owner) {
    const auto* component = dynamic_cast<const Component*>(owner);
    const std::string whose = component ? PathOf(component->object()) : owner ? typeid(*owner).name() : "nobody";
    size_t& most = all["callbacks of " + whose];
    most = std::max(most, count);
  }
}

// What a screen keeps for its next opening is there after a few returns; what is left over gets more and more.
void Wanderer::LookForLeftovers() {
  const bool home =
      UI().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading() && !Popups().IsAnyOpen();
  if (std::exchange(home_, home) || !home) return;
  if (items_.empty()) BecomeRich();
  Rest(5);  // until what moves has ended
  CompareBooks();
  std::map<std::string, size_t> all{{"routines", engine::Routines::Count()}, {"motions", Motion::Count()}};
  Count(SceneObject::Root(), all);
  CountCallbacks(all);
  for (const auto& [what, count] : all) {
    constexpr int Enough = 8;
    Growth& growth = growth_[what];
    if (count <= growth.most) continue;
    growth.most = count;
    if (++growth.times == Enough) Found(fmt::format("more after each return to the lobby: {}, now {}", what, count));
  }
  if (Number(returns_) == 0 && !Network().BattleMatchingID) FindAllAsItWas();
}

// What flies to the player, or waits to be opened, comes after a while.
void Wanderer::CompareBooks() {
  std::set<std::string> differences;
  for (int tries = 0; tries < 4; ++tries, Rest(5)) {
    const bool rests = UI().LobbyUIPanelHolder && UI().LobbyUIPanelHolder->IsFree() &&
                       NetworkVeltrane::SessionManager::Instance().Login.IsSessionConnected();
    if (!rests || !UI().LobbyRewardItemList.empty() || User().IsEnableRecvAttendanceCheckReward()) return;
    const auto account = backend::AccountStore(folder_.At("accounts")).Find(User().AccountUID);
    if (!account) return;
    differences = Differences(*account);
    if (differences.empty()) return;
  }
  for (const std::string& one : differences) Found("the server's books differ: " + one);
}

// Whatever they did, the lobby shows what it shows after a new start.
void Wanderer::FindAllAsItWas() {
  const auto rests = [this] {
    player_->program.Until([] { return false; }, 7);  // the server is asked what time has brought
    for (int i = 0; i < 3; ++i) {                     // a new season comes before the gifts of its first day
      if (!player_->GoesHome()) return false;
      UI().LobbyUIPanelHolder->OnClick(PanelHolder::Home, true);
      if (!player_->Settles() || !player_->Rests()) return false;
    }
    return player_->GoesHome() && !User().IsEnableRecvAttendanceCheckReward();
  };
  NetworkVeltrane::SendZoneReEnterChecker(0);  // in a battle that they were called away from, a new start would ask
  player_->HearsAnswers();
  game_.Order("advance 30");  // after a battle, it tells only a lobby that has stood for a while
  if (!rests() || player_->program.Shows("TutorialLobbyUI")) return;
  Note("looks at everything, starts again, and looks once more");
  const Sight before = Tour(*player_);
  if (before.contains("LobbyScene/AttendanceCheckUI/Board")) return;  // a new day came between
  player_->program.End();
  player_->program.Start();
  if (!player_->GetsToPrompt() || !player_->Tap("TouchStartEventButton") || !player_->GetsToLobby() || !rests())
    return Found("no way back to the lobby");
  const std::vector<std::string> differences = Differences(before, Tour(*player_));
  if (!differences.empty()) Found(fmt::format("a new start changes\n  {}", fmt::join(differences, "\n  ")));
}

void Wanderer::BecomeRich() {
  for (const auto& item : TBL::ITEMDATA_TABLE::RowsRef()) items_.push_back(item->ItemID);
  for (const int item : items_)
    if (item != static_cast<int>(UserItemType::SeasonPassTier))  // else their pass would have nothing more to show
      game_.Order(fmt::format("give {} 1000", item));
  for (const char* order :
      {"crowd 300", "poster", "finish", "step", "step", "step", "step", "coupon GIFT 1 100", "mail 1 100 선물 Gift"})
    game_.Order(order);
}

void Wanderer::Note(const std::string& act) {
  engine::Log("The wanderer: " + act);
  acts_.push_back(act);
}

void Wanderer::Found(const std::string& fault) {
  if (!found_.insert(fault).second) return;
  std::string before;
  for (size_t i = acts_.size() - std::min<size_t>(acts_.size(), 10); i < acts_.size(); ++i) before += "\n  " + acts_[i];
  ADD_FAILURE() << fault << "\nafter" << before << "\n";
}

// One sitting; tools/wander lets many players have theirs.
TEST(Wanderer, DISABLED_FindsNothingWrong) {
  const auto given = [](const char* name, unsigned otherwise) {
    const char* value = std::getenv(name);
    return value ? static_cast<unsigned>(std::stoul(value)) : otherwise;
  };
  Wanderer(given("SEED", std::random_device{}())).Play(given("ACTS", 500), given("RETURNS", 40));
}

}  // namespace tests
