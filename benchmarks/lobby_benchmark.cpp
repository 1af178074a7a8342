// Measures frames of the lobby, and the opening and scrolling of its pages.
#include <benchmark/benchmark.h>

#include <chrono>
#include <new>

#include "account/card_data_info.h"
#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "engine/device.h"
#include "engine/draw.h"
#include "engine/window.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "progression/ranking_scroll.h"
#include "progression/ranking_ui.h"
#include "protocol/packet.h"
#include "protocol/progression_generated.h"
#include "protocol/shop_generated.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "tables/any_table.h"
#include "tests/content.h"
#include "ui/ui_manager.h"

// Replaces `new` and `delete` in the whole program, to count its memory allocations.
static size_t allocation_count = 0;
void* operator new(size_t size) {
  ++allocation_count;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

constexpr float FrameTime = 1 / 60.f;  // seconds

void ShowFrame() {
  engine::RunFrame(FrameTime);
  if (engine::Window::IsOpen()) engine::Window::Present();
}

class Lobby {
 public:
  explicit Lobby(size_t card_count = 0) {
    if (!engine::Window::IsOpen()) engine::Device::SetScreen({1080, 2340});
    const std::string failed_table = VeltraneApp::Instance().TableLoad();
    if (!failed_table.empty()) throw std::runtime_error("can't load the table " + failed_table);
    VeltraneApp::Instance().InitializeGameConstantData();
    UI().InitManager();
    Sounds().InitSoundManager();
    constexpr std::int64_t Now = 1'790'000'000;
    Network().UpdateNowServerTime(Now);
    User().Init();
    User().UserName = "필경사";
    User().m_iGold = 12345;
    User().m_iTrophy = 742;
    User().m_level = 1;
    User().m_iClass = UserInfoManager::GetClass(User().m_iTrophy);
    User().CurAvatarID = 8000100;
    for (int slot = 0; slot < 4; ++slot) {
      const auto pack = std::make_shared<CardPackInfo>();
      pack->SlotId = slot;
      pack->Id = 9001000;
      pack->Class = 1;
      pack->openTime(Now - 100);
      pack->waitTime(Now + 3600 * slot);
      User().CardPackInfoList.push_back(pack);
    }
    if (card_count > 0) FillCollection(card_count);
    SceneChangeManager::Direct_LoadScene(SceneChangeManager::SceneName_Lobby, SceneState::None);
    for (int i = 0; i < 3; ++i) ShowFrame();
    UI().OnLobbyLoadComplete();
    for (int i = 0; i < 300; ++i) ShowFrame();
  }
  ~Lobby() {
    engine::Scenes::Load("scene_empty");
    UserInfoManager::Reset();
    UIManager::Reset();
    SoundManager::Reset();
    for (const AnyTable& table : AnyTable::All()) table.clear();
    VeltraneApp::Reset();
    engine::RunFrame(0);
  }

 private:
  // Gives the player each card in the tables, and then copies of these cards under other ids, until there are
  // `card_count` cards.
  static void FillCollection(size_t card_count) {
    User().InitializeCardData();
    List<Shared<CardDataInfo>> originals;
    List<int> deck;
    for (const auto& [id, card] : User().CardDataDic) {
      card->CardCount = 1;
      card->CardDataRefresh();
      originals.push_back(card);
      if (deck.size() < 8) deck.push_back(id);
    }
    for (int copy = 1; User().CardDataDic.size() < card_count; ++copy)
      User().CardDataDic[copy] =
          std::make_shared<CardDataInfo>(*originals[static_cast<size_t>(copy) % originals.size()]);
    User().SetUserDeckInfo({deck, deck, deck, deck, deck, deck});
  }

  tests::PackedContent content_;
};

void RunFrames(benchmark::State& state) {
  size_t allocated = 0;
  for (auto _ : state) {
    const size_t before = allocation_count;
    engine::RunFrame(FrameTime);
    allocated += allocation_count - before;
  }
  state.counters["allocations"] =
      benchmark::Counter(static_cast<double>(allocated), benchmark::Counter::kAvgIterations);
}

void LobbyFrame(benchmark::State& state) {
  const Lobby lobby;
  RunFrames(state);
}
BENCHMARK(LobbyFrame)->Unit(benchmark::kMicrosecond);

void LobbyFrameInWhichNothingMoves(benchmark::State& state) {
  const Lobby lobby;
  const PanelHolder& holder = *UI().LobbyUIPanelHolder;
  holder.LobbyCharacter->SetActive(false);
  holder.object().Find("Pager/Pages/Home/Battle/Bags")->SetActive(false);
  for (int i = 0; i < 3; ++i) engine::RunFrame(FrameTime);
  RunFrames(state);
}
BENCHMARK(LobbyFrameInWhichNothingMoves)->Unit(benchmark::kMicrosecond);

// The server's message for a shop with 200 offers. The same 16 offers are repeated.
NetworkVeltrane::Packet BuildOffers() {
  using namespace NetworkVeltrane;
  RecordList<BasicShopInfo> offers;
  while (offers.size() < 200)
    for (const int shelf : {101, 201, 301, 401})
      for (int i = 0; i < 4 && offers.size() < 200; ++i) offers.push_back({.NShopID = shelf + i});
  return Build<S2C_User_Shop_Data>(
      Record<UserShopPack>({.StSeasonPass = Record<SeasonPassShopInfo>({.NShopID = 1, .NSeasonID = 1}),
          .StBonusShop = Record<BonusShopInfo>(),
          .StBasicShopList = offers}));
}

// The server's answer with a ranking of a thousand players.
NetworkVeltrane::Packet BuildRanking() {
  using namespace NetworkVeltrane;
  const auto& cards = TBL::CARDDATA_TABLE::RowsRef();
  RecordList<RankingInfo> places;
  for (int rank = 1; rank <= 1000; ++rank)
    places.push_back({.NRank = rank,
        .NChangeRank = rank % 7 - 3,
        .NUAID = rank,
        .NPreferCardID = cards[static_cast<size_t>(rank) % cards.size()]->CardID,
        .SNickname = "Bafelo",
        .NTrophy = 9000 - rank});
  return Build<S2C_User_Ranking_Load>(places, nullptr, nullptr, 1'790'000'000);
}

// ---- opening pages and scrolling ----

// Returns the processor time that this thread has used so far.
double CpuMilliseconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

constexpr size_t ManyCards = 500;

struct Page {
  void (*open)();
  int frames_until_open;
  void (*leave)();
  ScrollView& (*list)();
};
const NetworkVeltrane::Packet& OffersPacket() {
  static const NetworkVeltrane::Packet offers = BuildOffers();
  return offers;
}
const NetworkVeltrane::Packet& RankingPacket() {
  static const NetworkVeltrane::Packet places = BuildRanking();
  return places;
}
void OpenPage(int page) { UI().LobbyUIPanelHolder->OnClick(page, /*skips_motion=*/true); }
void OpenHomePage() { OpenPage(PanelHolder::Home); }

void OpenShop() {
  OpenPage(PanelHolder::Shop);
  ShopManager::Instance().SetProduct(*OffersPacket().Read<NetworkVeltrane::S2C_User_Shop_Data>()->StUserShopPack());
}

constexpr Page Shop{
    .open = OpenShop,
    .frames_until_open = 1,
    .leave = OpenHomePage,
    .list = []() -> ScrollView& { return *ShopManager::Instance().shopPage->scrollRect; },
};
constexpr Page Ranking{
    .open = [] { NetworkVeltrane::PacketHandler::Instance().DoAction(RankingPacket()); },
    .frames_until_open = 2,  // the first frame captures the screen behind the page, and the second shows the page
    .leave = [] { UI().rankingUI->OnClickClose(nullptr); },
    .list = []() -> ScrollView& { return *UI().rankingUI->rankingScroll->scrollView; },
};
constexpr Page Cards{
    .open = [] { OpenPage(PanelHolder::Deck); },
    .frames_until_open = 1,
    .leave = OpenHomePage,
    .list = []() -> ScrollView& { return *UI().lobbyDeckInfo->swipe; },
};

// A lobby in a new window. Only its home page has been drawn, so the first opening of other pages can be measured.
struct FreshLobby {
  bool has_window = engine::Window::Open("benchmark");
  Lobby lobby{ManyCards};
  FreshLobby() {
    NetworkVeltrane::PacketHandler::Instance().InitHandler();
    // Builds both packets before the measurement begins. Later calls return the same packets.
    OffersPacket();
    RankingPacket();
    for (int i = 0; has_window && i < 30; ++i) ShowFrame();
  }
  ~FreshLobby() { engine::Window::Close(); }
};

// The longest frame while a page opens.
struct LongestFrame {
  double cpu = 0;    // milliseconds for which the main thread was running
  double clock = 0;  // milliseconds of real time

  void OpenAndMeasure(const Page& page) {
    for (int frame = 0; frame < page.frames_until_open; ++frame) {
      const double cpu_start = CpuMilliseconds();
      const auto clock_start = std::chrono::steady_clock::now();
      if (frame == 0) page.open();
      ShowFrame();
      const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - clock_start;
      cpu = std::max(cpu, CpuMilliseconds() - cpu_start);
      clock = std::max(clock, taken.count());
    }
  }
  void Report(benchmark::State& state) const {
    state.counters["longest"] = cpu;
    state.counters["longest_by_clock"] = clock;
  }
};

void OpenFirstTime(benchmark::State& state, const Page& page) {
  LongestFrame longest;
  for (auto _ : state) {
    state.PauseTiming();
    auto lobby = std::make_unique<FreshLobby>();
    if (!lobby->has_window) {
      state.SkipWithError("there is no display");
      return;
    }
    state.ResumeTiming();
    longest.OpenAndMeasure(page);
    state.PauseTiming();
    lobby.reset();
    state.ResumeTiming();
  }
  longest.Report(state);
}

void OpenAgain(benchmark::State& state, const Page& page) {
  const FreshLobby lobby;
  if (!lobby.has_window) {
    state.SkipWithError("there is no display");
    return;
  }
  LongestFrame().OpenAndMeasure(page);  // opens the page for the first time; this time doesn't count
  LongestFrame longest;
  for (auto _ : state) {
    state.PauseTiming();
    page.leave();
    for (int i = 0; i < 120; ++i) ShowFrame();
    state.ResumeTiming();
    longest.OpenAndMeasure(page);
  }
  longest.Report(state);
}

// Scrolls from the top to the end in 200 frames, and reports the longest frame. If `scrolls_before_measuring` is true,
// all entries have already been drawn when the measurement begins.
void Scroll(benchmark::State& state, const Page& page, bool scrolls_before_measuring) {
  const FreshLobby lobby;
  if (!lobby.has_window) {
    state.SkipWithError("there is no display");
    return;
  }
  page.open();
  for (int i = 0; i < page.frames_until_open + 10; ++i) ShowFrame();
  const auto show = [&](int frame) {
    page.list().SetVerticalPosition(1 - static_cast<float>(frame % 200) / 200);
    ShowFrame();
  };
  for (int frame = 0; scrolls_before_measuring && frame < 200; ++frame) show(frame);
  double longest = 0;
  for (int frame = 0; auto _ : state) {
    const double cpu_start = CpuMilliseconds();
    show(frame++);
    longest = std::max(longest, CpuMilliseconds() - cpu_start);
  }
  state.counters["longest"] = longest;
}

BENCHMARK_CAPTURE(OpenFirstTime, Shop, Shop)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(OpenAgain, Shop, Shop)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(Scroll, ShopFirst, Shop, false)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(Scroll, ShopAgain, Shop, true)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(OpenFirstTime, Ranking, Ranking)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(OpenAgain, Ranking, Ranking)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(Scroll, RankingFirst, Ranking, false)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(Scroll, RankingAgain, Ranking, true)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(OpenFirstTime, Cards, Cards)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(OpenAgain, Cards, Cards)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(Scroll, CardsFirst, Cards, false)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(Scroll, CardsAgain, Cards, true)->Unit(benchmark::kMillisecond)->Iterations(200);

// Sorts the cards in the deck editor, each time in another order.
void SortDeckEditor(benchmark::State& state) {
  const FreshLobby lobby;
  if (!lobby.has_window) {
    state.SkipWithError("there is no display");
    return;
  }
  OpenPage(PanelHolder::Deck);
  for (int order = 0; order < 6; ++order) {  // shows the cards once in each order before the measurement
    UI().lobbyDeckInfo->OnClickSort();
    ShowFrame();
  }
  for (auto _ : state) {
    UI().lobbyDeckInfo->OnClickSort();
    ShowFrame();
  }
}
BENCHMARK(SortDeckEditor)->Unit(benchmark::kMicrosecond);

// Measures a frame of the home page for a player who owns many cards. The cards are on another page, so the frame
// should take no longer than in LobbyFrame.
void LobbyFrameWithLargeCollection(benchmark::State& state) {
  const Lobby lobby(ManyCards);
  RunFrames(state);
}
BENCHMARK(LobbyFrameWithLargeCollection)->Unit(benchmark::kMicrosecond);

// Measures only the drawing of a frame. The processor draws it to a picture in memory, without the graphics card.
void DrawLobby(benchmark::State& state) {
  const Lobby lobby;
  engine::Window::OpenInMemory(1080, 2340);
  for (auto _ : state) engine::DrawAll();
  engine::Window::Close();
}
BENCHMARK(DrawLobby)->Unit(benchmark::kMicrosecond);

}  // namespace
