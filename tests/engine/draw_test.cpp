#include <set>

#include "engine/camera.h"
#include "engine/device.h"
#include "engine/figure.h"
#include "engine/graphics.h"
#include "engine/motion.h"
#include "engine/particles.h"
#include "engine/text.h"
#include "engine/text_picture.h"
#include "engine/window.h"
#include "tests/support.h"

using engine::Canvas, engine::Device, engine::Window;
using tests::RunFrames, tests::Scene;

// Uses a screen of 60 x 60 pixels. In a canvas whose field `reference` is also 60 x 60, all lengths are in pixels.
struct DrawTest : testing::Test {
  DrawTest() { Window::OpenInMemory(60, 60); }
  ~DrawTest() override {
    Window::Close();
    Device::SetScreen({1080, 1920});
  }

  // Runs a frame, and returns a letter for the colour of the pixel at each place: r, g, b, w, k for black, or ? for any
  // other colour. Places are in pixels from the bottom left.
  static std::string ColorsAt(std::initializer_list<Vector2> places) {
    RunFrames(1, 0.02f);
    const engine::Pixels pixels = Window::Capture();
    std::string letters;
    for (const Vector2& place : places) {
      const auto color = pixels.colors[(59 - static_cast<int>(place.y)) * 60 + static_cast<int>(place.x)] & 0xFFFFFF;
      letters += color == 0xFF0000   ? 'r'
                 : color == 0x00FF00 ? 'g'
                 : color == 0x0000FF ? 'b'
                 : color == 0xFFFFFF ? 'w'
                 : color == 0        ? 'k'
                                     : '?';
    }
    return letters;
  }
};

// A red square of 40 x 40 pixels in the middle of the screen.
static constexpr const char* RedSquareScene =
    R"({"name": "top", "components": {"Canvas": {"reference": {"x": 60, "y": 60}}}, "children": [
  {"name": "outer", "components": {"Rectangle": {"sizeDelta": {"x": 40, "y": 40}}}, "children": [
    {"name": "red", "components": {"Rectangle": {"sizeDelta": {"x": 40, "y": 40}}, "Picture": {"color": {"r": 1, "g": 0, "b": 0}}}}]}]})";

TEST_F(DrawTest, APartlyFilledPictureIsFilledFromTheChosenSide) {
  Scene scene(RedSquareScene);
  auto& picture = *scene.At("outer/red").Get<engine::Picture>();
  const std::initializer_list<Vector2> places{
      {15, 30}, {45, 30}, {30, 15}, {30, 45}, {5, 30}};  // left, right, bottom, top, outside
  EXPECT_EQ(ColorsAt(places), "rrrrk");
  // The expected colours if the picture is filled from the left (fillFrom = 0), right (1), bottom (2), top (3), and
  // clockwise from the top (4).
  const char* expected[] = {"rkrrk", "krrrk", "rrrkk", "rrkrk", "krrrk"};
  for (int from = 0; from < 5; ++from) {
    picture.fillFrom = from;
    picture.fill = 0.55f;
    EXPECT_EQ(ColorsAt(places), expected[from]) << from;
  }
  picture.fill = 0.f;
  EXPECT_EQ(ColorsAt(places), "kkkkk");
  picture.fill = 1.f;
  picture.sprite = std::string("not/drawn/yet");
  // This sprite doesn't exist, so the engine draws a placeholder, for whose colour ColorsAt returns '?'.
  EXPECT_EQ(ColorsAt({{12, 12}, {47, 47}, {5, 30}}), "??k");
}

TEST_F(DrawTest, ParentsClipFadeAndHideTheirChildren) {
  Scene scene(RedSquareScene);
  SceneObject &outer = scene.At("outer"), &red = scene.At("outer/red");
  outer.Add<engine::Clip>();
  red.position = Vector3{20, 0, 0};
  EXPECT_EQ(ColorsAt({{25, 30}, {35, 30}, {55, 30}}), "krk");
  outer.Get<engine::Clip>()->SetEnabled(false);
  EXPECT_EQ(ColorsAt({{25, 30}, {35, 30}, {55, 30}}), "krr");
  auto& fade = outer.Add<engine::Fade>();
  fade.alpha = 0.5f;
  EXPECT_EQ(ColorsAt({{35, 30}}), "?");
  fade.alpha = 0.f;
  EXPECT_EQ(ColorsAt({{35, 30}}), "k");
  fade.alpha = 1.f;
  scene->Get<Canvas>()->SetEnabled(false);
  EXPECT_EQ(ColorsAt({{35, 30}}), "k");
  EXPECT_TRUE(red.Shown()) << "a disabled canvas draws nothing, but its objects still count as shown";
}

TEST_F(DrawTest, CanvasesAreDrawnInSortingOrder) {
  Scene below(RedSquareScene), above(RedSquareScene);
  above.At("outer/red").Get<engine::Picture>()->color = {0, 1, 0, 1};
  above.At("outer/red").rotation = Vector3{0, 0, 45};  // this square stands on a corner
  EXPECT_EQ(ColorsAt({{30, 30}, {12, 12}, {30, 56}}), "grg");
  below->Get<Canvas>()->sorting = 1;
  EXPECT_EQ(ColorsAt({{30, 30}, {12, 12}, {30, 56}}), "rrg");
}

TEST_F(DrawTest, ACanvasCanMoveIntoAnotherAndOut) {
  Scene page(RedSquareScene), effect(RedSquareScene);
  Canvas *const outer = page->Get<Canvas>().get(), *const inner = effect->Get<Canvas>().get();
  effect->SetParent(page.At("outer"));
  EXPECT_EQ(Canvas::InOrder(), std::vector{outer});
  RunFrames(1);
  effect->SetParent(SceneObject::Root());
  EXPECT_EQ(Canvas::InOrder(), (std::vector{outer, inner}));
}

TEST_F(DrawTest, ACaptureShowsTheScreenUntilItHasDissolved) {
  Scene scene(RedSquareScene);
  RunFrames(1);
  const std::string captured = engine::CaptureScreen();
  scene.At("outer").SetActive(false);
  SceneObject& cover = scene->AddChild("cover");
  cover.Add<engine::Rectangle>().FillParent();
  auto& picture = cover.Add<engine::Picture>();
  auto& dissolve = cover.Add<engine::Dissolve>();
  picture.sprite = captured;
  EXPECT_EQ(picture.SpriteSize(), Vector2(60, 60));
  EXPECT_EQ(ColorsAt({{30, 30}, {12, 48}, {5, 30}}), "rrk");
  dissolve.factor = 1.f;
  EXPECT_EQ(ColorsAt({{30, 30}, {12, 48}, {5, 30}}), "kkk");
  engine::ForgetSprite(captured);
  EXPECT_EQ(picture.SpriteSize(), Vector2());
}

TEST_F(DrawTest, AHigherDissolveFactorHidesMoreOfThePicture) {
  Window::OpenInMemory(1080, 1920);
  Scene scene(R"({"name": "top", "components": {"Canvas": {}}, "children": [
    {"name": "all", "components": {"Rectangle": {"sizeDelta": {"x": 1080, "y": 1920}}, "Picture": {}, "Dissolve": {}}}]})");
  const auto brightness = [&](float factor) {
    scene.At("all").Get<engine::Dissolve>()->factor = factor;
    RunFrames(1, 0.02f);
    double sum = 0;
    const engine::Pixels pixels = Window::Capture();
    for (const auto color : pixels.colors) sum += (color & 0xFF) / 255.;
    return sum / static_cast<double>(pixels.colors.size());
  };
  EXPECT_EQ(brightness(0), 1);
  EXPECT_LT(brightness(0.1f), 0.99);
  EXPECT_NEAR(brightness(0.5f), 0.5, 0.1);
  EXPECT_EQ(brightness(1), 0);
}

TEST_F(DrawTest, ARotatedLargePictureHasNoSeams) {
  Window::OpenInMemory(1080, 1920);
  Scene scene(
      R"({"name": "top", "components": {"Canvas": {}}, "children": [{"name": "all", "rotation": {"z": 3}, "components": {
    "Rectangle": {"sizeDelta": {"x": 1080, "y": 1920}}, "Picture": {}}}]})");
  RunFrames(1);
  scene.At("all").Get<engine::Picture>()->sprite = engine::CaptureScreen();
  const engine::Pixels pixels = Window::Capture();
  EXPECT_EQ(pixels.colors[960 * 1080 + 540] & 0xFFFFFF, 0xFFFFFFu);
  EXPECT_EQ(pixels.colors[0] & 0xFFFFFF, 0u);
  scene.At("all").Get<engine::Picture>()->color = engine::Color{1, 1, 1, 0.5f};
  const engine::Pixels transparent = Window::Capture();
  std::set<std::uint32_t> colors;
  for (size_t row = 100; row < 1820; ++row)
    for (size_t column = 100; column < 980; ++column) colors.insert(transparent.colors[row * 1080 + column]);
  EXPECT_EQ(colors.size(), 1u)
      << "a large picture is drawn in several pieces, which must neither overlap nor leave gaps";
}

TEST_F(DrawTest, TypedLettersDoNotMoveWhenMoreFollow) {
  Scene scene(R"({"name": "top", "components": {"Canvas": {"reference": {"x": 60, "y": 60}}}, "children": [
    {"name": "text", "components": {"Rectangle": {"sizeDelta": {"x": 60, "y": 60}}, "Label": {"fontSize": 16}}}]})");
  const Ref<engine::Motion> typing = &engine::Motion::TypeText(*scene.At("text").Get<engine::Label>(), "HHHH", 4);
  const auto first_drawn_column = [] {
    const engine::Pixels pixels = Window::Capture();
    size_t column = 0;
    while (column < 60 && !(pixels.colors[30 * 60 + column] & 0xFFFFFF)) ++column;
    return column;
  };
  RunFrames(1, 0.5f);
  const size_t column_while_typing = first_drawn_column();
  typing->Complete();
  RunFrames(1, 0.02f);
  EXPECT_EQ(column_while_typing, first_drawn_column());
  EXPECT_LT(column_while_typing, 30u) << "no letter was drawn while typing";
}

// Returns the centre of each letter, in pixels from the left. The picture must contain one line of upright strokes,
// such as "l".
static std::vector<double> CentersOfStrokes(const engine::Pixels& pixels) {
  std::vector<double> centers;
  double brightness = 0, moment = 0;  // of the current stroke
  for (int x = 0; x < pixels.width; ++x) {
    double column = 0;
    for (int y = 0; y < pixels.height; ++y) column += pixels.colors[y * pixels.width + x] & 0xFF;
    if (column == 0 && brightness > 0) {
      centers.push_back(moment / brightness);
      brightness = moment = 0;
    }
    brightness += column;
    moment += column * x;
  }
  return centers;
}

TEST_F(DrawTest, WordsOfALongLineHaveEqualDistancesInWindowsOfAnySize) {
  constexpr int WordCount = 50;  // so many that the line is drawn in several pictures
  constexpr float FontSize = 31;
  Scene scene(R"({"name": "top", "components": {"Canvas": {}}, "children": [
    {"name": "text", "components": {"Rectangle": {"sizeDelta": {"x": 1000, "y": 100}}, "Label": {"fontSize": 31}}}]})");
  std::string text = "l";
  for (int i = 1; i < WordCount; ++i) text += " l";
  scene.At("text").Get<engine::Label>()->text = text;
  const engine::Font& font = engine::Font::Of(/*bold=*/false);
  for (const int width : {1080, 900, 720, 640, 540, 480}) {
    SCOPED_TRACE(width);
    Window::OpenInMemory(width, 100);
    RunFrames(1, 0.02f);
    const std::vector<double> centers = CentersOfStrokes(Window::Capture());
    ASSERT_EQ(centers.size(), WordCount);
    const float distance = (font.Advance('l') + font.Advance(' ')) * FontSize * static_cast<float>(width) / 1080;
    for (size_t i = 1; i < centers.size(); ++i) EXPECT_NEAR(centers[i] - centers[i - 1], distance, 0.3) << i;
    EXPECT_NEAR(centers.back() - centers.front(), distance * (WordCount - 1), 0.3);
  }
}

TEST_F(DrawTest, TextsOfAnySizeGetATexture) {
  const auto picture = [](std::string_view text, float size, float outline) {
    return &engine::TextPicture::Get(text, {.size = size, .bold = true, .outline = outline}, /*x=*/0, [] {});
  };
  EXPECT_EQ(picture("A", 800, 20), picture("A", 160, 4));  // above size 160, the picture for 160 is enlarged
  const std::string text(60, 'W');  // too wide for one texture, so the layout divides it into runs
  engine::TextLayout layout;
  layout.Set(text, {.size = 160, .bold = true});
  for (const engine::TextLayout::Run& run : layout.runs())
    EXPECT_TRUE(picture(std::string_view(text).substr(run.begin, run.end - run.begin), run.size, 4)->texture);
}

TEST_F(DrawTest, PicturesOfTextsDoNotTouchInTheirTexture) {
  const auto area = [](std::string_view text) {
    return engine::TextPicture::Get(text, {.size = 40}, /*x=*/0, [] {}).source;
  };
  const engine::TextureArea first = area("aa"), second = area("cc");  // these have the same height, so they share a row
  ASSERT_EQ(first.top, second.top);
  EXPECT_GT(second.left, first.right);
}

TEST_F(DrawTest, WorldCanvasesAreDrawnInPerspective) {
  // The canvas `red` stays at its place in the world (mode 2), and `page` moves with the camera (mode 1).
  Scene scene(R"({"name": "world", "children": [
    {"name": "eye", "position": {"x": 7, "y": 3, "z": -10}, "components": {"Camera": {"fieldOfView": 90, "background": {"r": 0, "g": 0, "b": 1}}}},
    {"name": "red", "position": {"x": 7, "y": 3}, "components": {"Canvas": {"mode": 2}, "Rectangle": {"sizeDelta": {"x": 10, "y": 10}}, "Picture": {"color": {"r": 1, "g": 0, "b": 0}}}},
    {"name": "page", "components": {"Canvas": {"mode": 1, "planeDistance": 5, "reference": {"x": 60, "y": 60}}}, "children": [
      {"name": "dot", "position": {"x": 20}, "components": {"Rectangle": {"sizeDelta": {"x": 10, "y": 10}}, "Picture": {"color": {"r": 0, "g": 1, "b": 0}}}}]}]})");
  // At a distance of 10, a length of 10 units takes up half of the screen.
  const std::initializer_list<Vector2> places{{30, 30}, {42, 42}, {50, 30}, {5, 5}};
  EXPECT_EQ(ColorsAt(places), "rrgb");
  scene.At("eye").position = Vector3{7, 3, -40};  // the page moves with the camera, but the red square looks smaller
  EXPECT_EQ(ColorsAt(places), "rbgb");
  scene.At("red").rotation = Vector3{0, 180, 0};
  scene.At("eye").rotation = Vector3{0, 180, 0};
  EXPECT_EQ(ColorsAt(places), "bbgb");  // the red square is now behind the camera
}

TEST_F(DrawTest, ABackdropIsDrawnAgainWhenTheCameraMoves) {
  Scene scene(R"({"name": "world", "children": [
    {"name": "eye", "position": {"z": -10}, "components": {"Camera": {"fieldOfView": 90, "background": {"r": 0, "g": 0, "b": 1}}}},
    {"name": "back", "components": {"Canvas": {"mode": 2, "sorting": -1}, "Backdrop": {}, "Rectangle": {"sizeDelta": {"x": 10, "y": 10}}, "Picture": {"color": {"r": 1, "g": 0, "b": 0}}}},
    {"name": "front", "components": {"Canvas": {"mode": 2}, "Rectangle": {"sizeDelta": {"x": 2, "y": 2}}, "Picture": {"color": {"r": 1, "g": 1, "b": 1}}}}]})");
  const std::initializer_list<Vector2> places{{30, 30}, {40, 30}, {50, 30}};
  // The check is repeated, since only the first frame draws the backdrop itself. Later frames draw a stored picture.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(ColorsAt(places), "wrb");
  scene.At("front").position = Vector3{3.5f, 0, 0};
  scene.At("back").Get<engine::Picture>()->color = engine::Color{0, 1, 0, 1};
  EXPECT_EQ(ColorsAt(places), "rwb")
      << "while the camera rests, the backdrop must not be drawn again, so its old colour stays";
  scene.At("eye").position = Vector3{-5, 0, -10};
  for (int i = 0; i < 3; ++i) EXPECT_EQ(ColorsAt(places), "ggg");
}

TEST_F(DrawTest, ParticlesAreDrawnInPerspective) {
  Scene scene(R"({"name": "world", "children": [
    {"name": "eye", "position": {"z": -10}, "components": {"Camera": {"fieldOfView": 90}}},
    {"name": "soul", "components": {"Canvas": {"mode": 2}, "Particles": {"playWhenShown": false, "speed": [0], "size": [6],
      "color": {"r": 1, "g": 0, "b": 0}}}}]})");
  auto& particles = *scene.At("soul").Get<engine::Particles>();
  particles.Emit(1);
  // The particle is twice as far from the camera as its canvas. So it appears at half its size, and at half its
  // distance from the centre.
  particles.particles().at(0).position = {10, 0, 10};
  EXPECT_EQ(ColorsAt({{30, 30}, {45, 30}, {51, 30}}), "krk");
}

TEST_F(DrawTest, AllPicturesOfAFigureFlashAndDissolveTogether) {
  Scene scene(R"({"name": "world", "children": [
    {"name": "eye", "position": {"z": -10}, "components": {"Camera": {"fieldOfView": 90}}},
    {"name": "unit", "children": [{"name": "model", "components": {"Canvas": {"mode": 2}, "Figure": {}}, "children": [
      {"name": "left", "position": {"x": -5}, "components": {"Rectangle": {"sizeDelta": {"x": 4, "y": 4}}, "Picture": {"color": {"r": 0.5, "g": 0, "b": 0}}}},
      {"name": "right", "position": {"x": 5}, "components": {"Rectangle": {"sizeDelta": {"x": 4, "y": 4}}, "Picture": {"color": {"r": 0, "g": 0.5, "b": 0}}}}]}]}]})");
  auto& figure = *scene.At("unit/model").Get<engine::Figure>();
  EXPECT_EQ(ColorsAt({{15, 30}, {45, 30}}), "??");  // dark red and dark green, for which ColorsAt has no letters
  figure.flash = 1;
  EXPECT_EQ(ColorsAt({{15, 30}, {45, 30}}), "rg");
  figure.dissolved = 1;
  EXPECT_EQ(ColorsAt({{15, 30}, {45, 30}}), "kk");
}

TEST(Projection, ScreenPointsConvertToTheWorldAndBack) {
  Scene scene(
      R"({"name": "world", "children": [{"name": "eye", "position": {"x": 3, "y": 5, "z": -8}, "rotation": {"x": 20, "y": -35, "z": 10}, "components": {"Camera": {}}},
    {"name": "page", "components": {"Canvas": {}}, "children": [
      {"name": "widget", "position": {"x": 70, "y": -300, "z": 15}, "rotation": {"x": 20, "y": 30, "z": 40}, "scale": {"x": 2, "y": 0.5}, "components": {"Rectangle": {"pivot": {"x": 0, "y": 1}}}}]}]})");
  auto& camera = *scene.At("eye").Get<engine::Camera>();
  auto& canvas = *scene.At("page").Get<Canvas>();
  const auto expect_near = [](Vector2 a, Vector2 b) { EXPECT_LT(std::hypot(a.x - b.x, a.y - b.y), 0.1f); };
  for (const bool perspective : {true, false})
    for (const Vector2 point : {Vector2{540, 960}, Vector2{100, 1700}, Vector2{1000, 20}}) {
      camera.perspective = perspective;
      expect_near(camera.ToScreen(camera.ToWorld(point, 12)), point);
      EXPECT_NEAR(camera.Distance(camera.ToWorld(point, 12)), 12, 1e-3f);
      for (const auto mode : {Canvas::Mode::Overlay, Canvas::Mode::Camera}) {
        canvas.mode = mode;
        RunFrames(1);
        expect_near(canvas.ToScreen(canvas.ToWorld(point)), point);
        const Vector2 local = canvas.ToLocal(scene.At("page/widget"), point);
        expect_near(canvas.ToScreen(engine::WorldPoint(scene.At("page/widget"), {local.x, local.y, 0})), point);
      }
    }
}

TEST(CanvasTest, FitsTheSafeAreaByWidthOrHeight) {
  Scene scene(R"({"name": "page", "components": {"Canvas": {}}})");
  const Scene eye(R"({"name": "eye", "position": {"x": 3}, "rotation": {"y": 30}, "components": {"Camera": {}}})");
  auto& canvas = *scene->Get<Canvas>();
  const std::tuple<Vector2, float, float, Vector2> cases[] = {
      // the screen's size, Canvas::match, Device::notch, the expected size of the canvas
      {{1080, 2400}, 0, 0, {1080, 2400}},
      {{540, 960}, 0, 0, {1080, 1920}},
      {{1536, 2048}, 1, 0, {1440, 1920}},
      {{1536, 2048}, 0, 0, {1080, 1440}},
      {{1080, 2400}, 0, 0.05f, {1080, 2280}},
  };
  for (const auto& [screen, match, notch, size] : cases)
    for (const auto mode : {Canvas::Mode::Overlay, Canvas::Mode::Camera}) {
      Device::notch = notch;
      Device::SetScreen(screen);
      canvas.match = match;
      canvas.mode = mode;
      RunFrames(1);
      const engine::Rect area = scene->rectangle()->rect();
      EXPECT_NEAR(area.width, size.x, 0.1f);
      EXPECT_NEAR(area.height, size.y, 0.1f);
      const auto corners = scene->rectangle()->Corners();
      const Vector2 low = canvas.ToScreen(corners[0]), high = canvas.ToScreen(corners[2]);
      EXPECT_NEAR(low.x, 0, 0.1f);
      EXPECT_NEAR(low.y, 0, 0.1f);
      EXPECT_NEAR(high.x, screen.x, 0.1f);
      EXPECT_NEAR(high.y, screen.y * (1 - notch), 0.1f);
    }
  Device::notch = 0;
  Device::SetScreen({1080, 1920});
}
