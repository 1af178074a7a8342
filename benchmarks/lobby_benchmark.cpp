// A frame of the lobby with all its pages and an account that fills them, and what it allocates.
#include <benchmark/benchmark.h>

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
#include "protocol/packet.h"
#include "protocol/progression_generated.h"
#include "protocol/shop_generated.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "tables/any_table.h"
#include "tests/content.h"
#include "ui/ui_manager.h"

static size_t allocations = 0;
void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

constexpr float Frame = 1 / 60.f;

class Lobby {
 public:
  explicit Lobby(size_t cards = 0) {
    engine::Device::screen = {1080, 2340}, engine::Device::safe_area = {0, 0, 1080, 2340};
    if (!VeltraneApp::Instance().TableLoad().empty()) throw std::runtime_error("no tables");
    VeltraneApp::Instance().InitializeGameConstantData();
    UIManager::Instance().InitManager();
    SoundManager::Instance().InitSoundManager();
    constexpr std::int64_t Now = 1'790'000'000;
    NetworkVeltrane::NetworkManager::Instance().UpdateNowServerTime(Now);
    UserInfoManager& account = UserInfoManager::Instance();
    account.Init();
    account.UserName = "필경사", account.m_iGold = 12345, account.m_iTrophy = 742, account.m_level = 1;
    account.m_iClass = UserInfoManager::GetClass(account.m_iTrophy);
    account.CurAvatarID = 8000100;
    for (int slot = 0; slot < 4; ++slot) {
      const auto pack = std::make_shared<CardPackInfo>();
      pack->SlotId = slot, pack->Id = 9001000, pack->Class = 1;
      pack->openTime(Now - 100), pack->waitTime(Now + 3600 * slot);
      account.CardPackInfoList.push_back(pack);
    }
    if (cards > 0) FillCollection(cards);
    SceneChangeManager::Direct_LoadScene(SceneChangeManager::SceneName_Lobby, SceneState::None);
    for (int i = 0; i < 3; ++i) engine::RunFrame(Frame);
    UIManager::Instance().OnLobbyLoadComplete();
    for (int i = 0; i < 300; ++i) engine::RunFrame(Frame);
  }
  ~Lobby() {
    engine::Scenes::Load("scene_empty");
    UserInfoManager::Reset(), UIManager::Reset(), SoundManager::Reset();
    for (const AnyTable& table : AnyTable::All()) table.clear();
    VeltraneApp::Reset();
    engine::RunFrame(0);
  }

 private:
  // With the cards of the tables, again and again.
  static void FillCollection(size_t cards) {
    UserInfoManager& account = UserInfoManager::Instance();
    account.InitializeCardData();
    List<Shared<CardDataInfo>> known;
    List<int> deck;
    for (const auto& [id, card] : account.CardDataDic) {
      card->CardCount = 1, card->CardDataRefresh();
      known.push_back(card);
      if (deck.size() < 8) deck.push_back(id);
    }
    for (int copy = 1; account.CardDataDic.size() < cards; ++copy)
      account.CardDataDic[copy] = std::make_shared<CardDataInfo>(*known[static_cast<size_t>(copy) % known.size()]);
    account.SetUserDeckInfo({deck, deck, deck, deck, deck, deck});
  }

  tests::PackedContent content_;
};

void RunFrames(benchmark::State& state) {
  size_t allocated = 0;
  for (auto _ : state) {
    const size_t before = allocations;
    engine::RunFrame(Frame);
    allocated += allocations - before;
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
  const PanelHolder& holder = *UIManager::Instance().LobbyUIPanelHolder;
  holder.LobbyCharacter->SetActive(false);
  holder.object().Find("Pager/Pages/Home/Battle/Bags")->SetActive(false);
  for (int i = 0; i < 3; ++i) engine::RunFrame(Frame);
  RunFrames(state);
}
BENCHMARK(LobbyFrameInWhichNothingMoves)->Unit(benchmark::kMicrosecond);

// A shop of 200 offers, each with a picture of its own.
void FillShop() {
  using namespace NetworkVeltrane;
  std::vector<Record<BasicShopInfo>> offers;
  while (offers.size() < 200)
    for (const int shelf : {101, 201, 301, 401})
      for (int i = 0; i < 4 && offers.size() < 200; ++i) offers.emplace_back(shelf + i, 0, 0, 0, 0, 0, 0, 0);
  const Packet list = Build<S2C_User_Shop_Data>(Record<UserShopPack>(
      Record<SeasonPassShopInfo>(1, 0, 0, 0, 1, 0), nullptr, Record<BonusShopInfo>(nullptr, 0, 0, 0), offers));
  ShopManager::Instance().SetProduct(*list.Read<S2C_User_Shop_Data>()->StUserShopPack());
}

void TheShopOpens(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    auto lobby = std::make_unique<Lobby>();
    UIManager::Instance().LobbyUIPanelHolder->OnClick(PanelHolder::Shop, true);
    engine::RunFrame(Frame);
    state.ResumeTiming();
    FillShop();
    engine::RunFrame(Frame);
    state.PauseTiming();
    lobby.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(TheShopOpens)->Unit(benchmark::kMicrosecond)->Iterations(5);

void TheShopScrolls(benchmark::State& state) {
  const Lobby lobby;
  UIManager::Instance().LobbyUIPanelHolder->OnClick(PanelHolder::Shop, true);
  FillShop();
  engine::RunFrame(Frame);
  ScrollView& list = *ShopManager::Instance().shopPage->scrollRect;
  float at = 0;
  for (auto _ : state) {
    at = std::fmod(at + 0.003f, 1.f);
    list.SetVertical(at);
    engine::RunFrame(Frame);
  }
}
BENCHMARK(TheShopScrolls)->Unit(benchmark::kMicrosecond);

// From the answer with a thousand places to the frame that shows the first of them.
void TheRankingOpens(benchmark::State& state) {
  using namespace NetworkVeltrane;
  std::vector<Record<RankingInfo>> places;
  const auto& cards = TBL::CARDDATA_TABLE::RowsRef();
  for (auto _ : state) {
    state.PauseTiming();
    auto lobby = std::make_unique<Lobby>();
    for (const auto& card : cards) {
      const auto owned = UserInfoManager::Instance().CardDataDic[card->CardID] = std::make_shared<CardDataInfo>();
      owned->SetCardData(card->CardID, 1, 1);
    }
    for (int rank = static_cast<int>(places.size()); rank++ < 1000;)
      places.emplace_back(
          rank, rank % 7 - 3, rank, cards[static_cast<size_t>(rank) % cards.size()]->CardID, "Bafelo", 9000 - rank, 0);
    const Packet answer = Build<S2C_User_Ranking_Load>(places, nullptr, nullptr, 1'790'000'000);
    PacketHandler::Instance().InitHandler();
    state.ResumeTiming();
    PacketHandler::Instance().DoAction(answer);
    for (int i = 0; i < 2; ++i) engine::RunFrame(Frame);  // the first captures what the page will cover
    if (UIManager::Instance().currentUI != CurrentUIType::Ranking) state.SkipWithError("it did not open");
    state.PauseTiming();
    lobby.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(TheRankingOpens)->Unit(benchmark::kMicrosecond)->Iterations(5);

// ---- a collection of 500 cards --------------------------------------------------------------------

constexpr size_t ManyCards = 500;

// A frame with its drawing, for a small window, since the pixels are a graphics card's work.
void DrawFrame() {
  engine::RunFrame(Frame);
  engine::DrawAll();
}

void TheDeckEditorOpens(benchmark::State& state) {
  engine::Window::OpenInMemory(108, 234);
  {
    const Lobby lobby(ManyCards);
    PanelHolder& pager = *UIManager::Instance().LobbyUIPanelHolder;
    for (auto _ : state) {
      state.PauseTiming();
      pager.OnClick(PanelHolder::Home, true);
      DrawFrame();
      state.ResumeTiming();
      pager.OnClick(PanelHolder::Deck, true);
      DrawFrame();
    }
  }
  engine::Window::Close();
}
BENCHMARK(TheDeckEditorOpens)->Unit(benchmark::kMicrosecond);

// With few and with many: the difference is what lies out of view.
void TheDeckEditorScrolls(benchmark::State& state) {
  engine::Window::OpenInMemory(108, 234);
  {
    const Lobby lobby(static_cast<size_t>(state.range()));
    UIManager::Instance().LobbyUIPanelHolder->OnClick(PanelHolder::Deck, true);
    DrawFrame();
    Swipe& list = *UIManager::Instance().lobbyDeckInfo->swipe;
    for (float at = 0; at < 1; at += 0.02f) list.SetVertical(at), DrawFrame();  // each picture was read
    float at = 0;
    for (auto _ : state) {
      at = std::fmod(at + 0.003f, 1.f);
      list.SetVertical(at);
      DrawFrame();
    }
  }
  engine::Window::Close();
}
BENCHMARK(TheDeckEditorScrolls)->Arg(50)->Arg(ManyCards)->Unit(benchmark::kMicrosecond);

// As after every answer that changes a deck.
void TheDeckEditorIsArrangedAnew(benchmark::State& state) {
  engine::Window::OpenInMemory(108, 234);
  {
    const Lobby lobby(ManyCards);
    UIManager::Instance().LobbyUIPanelHolder->OnClick(PanelHolder::Deck, true);
    for (int order = 0; order < 6; ++order) UIManager::Instance().lobbyDeckInfo->OnClickSort(), DrawFrame();
    for (auto _ : state) {
      UIManager::Instance().lobbyDeckInfo->OnClickSort();
      DrawFrame();
    }
  }
  engine::Window::Close();
}
BENCHMARK(TheDeckEditorIsArrangedAnew)->Unit(benchmark::kMicrosecond);

// What the cards cost while the player looks at another page.
void LobbyFrameBesideTheCards(benchmark::State& state) {
  const Lobby lobby(ManyCards);
  RunFrames(state);
}
BENCHMARK(LobbyFrameBesideTheCards)->Unit(benchmark::kMicrosecond);

// What a window adds, painted here without the help of a graphics card.
void DrawingOfTheLobby(benchmark::State& state) {
  const Lobby lobby;
  engine::Window::OpenInMemory(1080, 2340);
  for (auto _ : state) engine::DrawAll();
  engine::Window::Close();
}
BENCHMARK(DrawingOfTheLobby)->Unit(benchmark::kMicrosecond);

}  // namespace
