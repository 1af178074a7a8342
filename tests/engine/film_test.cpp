#include "engine/film.h"

#include "engine/phases.h"
#include "filming/recorder.h"
#include "tests/loopback_server.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using engine::Film, engine::VideoPlayer, tests::LoopbackServer;

static engine::Pixels PlainFrame(std::uint32_t color) { return {16, 8, std::vector<std::uint32_t>(16 * 8, color)}; }

static std::string RedThenBlue() {
  filming::Recorder recorder(16, 8);
  recorder.Add(PlainFrame(0xFFFF0000), 100);  // shown for 100 milliseconds
  recorder.Add(PlainFrame(0xFF0000FF), 200);
  return recorder.Finish();
}

static char FrameColor(const Film& film) {
  const bool is_blue = film.frame().colors[50] & 0x80;  // the highest bit of the pixel's blue
  return is_blue ? 'b' : 'r';
}

TEST(Film, AdvancesWithTimeAndRepeats) {
  Film film(RedThenBlue());
  std::string colors(1, FrameColor(film));
  for (int i = 0; i < 8; ++i) {
    film.Advance(0.05f);
    colors += FrameColor(film);
  }
  EXPECT_EQ(colors, "rrbbbbrrb");
  // While the computer sleeps, the film misses many frames. Advance must not decode all of them, since this would take
  // too long.
  film.Advance(1000);
}

TEST(Film, ADamagedFilmThrows) {
  EXPECT_ANY_THROW(Film("no film"));
  EXPECT_ANY_THROW(Film(RedThenBlue().substr(0, 60)));
}

struct VideoPlayerTest : testing::Test {
  const std::string film = RedThenBlue();
  LoopbackServer server{[this](int connection) {
    const bool found = LoopbackServer::Read(connection, "\r\n\r\n").starts_with("GET /film ");
    LoopbackServer::Reply(connection, "200 OK", found ? film : "no film");
  }};
  const tests::Scene scene;
  VideoPlayer& player = scene->Add<VideoPlayer>();
  engine::Object owner;
  int prepared = 0;

  void SetUp() override {
    player.Prepared.Add({&owner, [this] { ++prepared; }});
  }
  void Prepare(const std::string& path) {
    player.address = server.Address(path);
    player.Prepare();
    EXPECT_TRUE(tests::WaitUntil([] { return !engine::HasRunningTransfers(); }, [] { tests::RunFrames(1, 0); }));
    tests::RunFrames(5, 0.01f);  // the first of these frames opens the film, and the others play it
  }
};

TEST_F(VideoPlayerTest, APreparedFilmPlays) {
  Prepare("/film");
  EXPECT_TRUE(player.playing());
  EXPECT_EQ(prepared, 1);
  player.Pause();
  EXPECT_TRUE(player.paused());
  EXPECT_FALSE(player.playing());
  player.Play();
  EXPECT_TRUE(player.playing());
  scene->SetActive(false);
  EXPECT_FALSE(player.playing());
  EXPECT_FALSE(player.paused());
}

TEST_F(VideoPlayerTest, ADownloadThatIsNoFilmIsNeverPrepared) {
  Prepare("/elsewhere");
  EXPECT_FALSE(player.playing());
  EXPECT_FALSE(player.paused());
  EXPECT_EQ(prepared, 0);
}
