#include <SDL.h>
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include "engine/assets.h"
#include "engine/draw.h"
#include "engine/engine.h"
#include "engine/font.h"
#include "engine/picture_file.h"
#include "engine/window.h"

// DrawnByEngine and DrawnByBareSdl draw the same picture: 200 tiles, each with a sprite and a text on it.
static constexpr int Columns = 10, Rows = 20, TileWidth = 108, TileHeight = 96;
static constexpr const char* TileSprite = "Picture/Button/Gold";
static std::string Caption(int tile) { return fmt::format("카드 {}", tile); }

static SceneObject& MakeTiles() {
  SceneObject& top = SceneObject::Root().AddChild("tiles");
  top.Add<Canvas>();
  for (int i = 0; i < Columns * Rows; ++i) {
    SceneObject& tile = top.AddChild("tile");
    tile.position =
        Vector3{static_cast<float>(i % Columns * TileWidth), static_cast<float>(i / Columns * -TileHeight), 0};
    auto& area = tile.Add<Rectangle>();
    area.anchorMin = area.anchorMax = area.pivot = Vector2{0, 1};
    area.sizeDelta = Vector2{TileWidth, TileHeight};
    tile.Add<Picture>().sprite = std::string(TileSprite);
    SceneObject& text = tile.AddChild("text");
    text.Add<Rectangle>().FillParent();
    auto& label = text.Add<Label>();
    label.text = Caption(i);
    label.fontSize = 28.f;
  }
  return top;
}

static void DrawnByEngine(benchmark::State& state) {
  engine::Window::OpenInMemory(1080, 1920);
  SceneObject& top = MakeTiles();
  engine::RunFrame(0.02f);
  for (auto _ : state) {
    engine::DrawAll();
    engine::Window::Present();
  }

  engine::Window::Close();
  top.Destroy();
  engine::RunFrame(0);
}
BENCHMARK(DrawnByEngine)->Unit(benchmark::kMicrosecond);

// Draws the tiles by calling the SDL library directly, to show how much time the engine's own code adds.
static void DrawnByBareSdl(benchmark::State& state) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 1080, 1920, 32, SDL_PIXELFORMAT_ARGB8888);
  SDL_Renderer* renderer = SDL_CreateSoftwareRenderer(surface);
  const auto create_texture = [&](const engine::Pixels& pixels) {
    SDL_Texture* texture =
        SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, pixels.width, pixels.height);
    SDL_UpdateTexture(texture, nullptr, pixels.colors.data(), pixels.width * 4);
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
  };
  const engine::Pixels picture =
      engine::PictureFile(engine::FindAsset(TileSprite, engine::AssetKind::Sprite)->bytes).Read(0);
  SDL_Texture* tile = create_texture(picture);
  struct Text {
    SDL_Texture* texture;
    int width, height;
  };
  std::vector<Text> texts;
  for (int i = 0; i < Columns * Rows; ++i) {
    const engine::DrawnLine letters = engine::Font::Of(/*bold=*/false).Draw(Caption(i), 28, /*outline=*/0);
    engine::Pixels pixels{letters.width, letters.height, {}};
    for (const std::uint8_t covered : letters.pixels)
      pixels.colors.push_back(static_cast<std::uint32_t>(covered) << 24 | 0xFFFFFF);
    texts.push_back({create_texture(pixels), letters.width, letters.height});
  }
  for (auto _ : state) {
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    SDL_RenderClear(renderer);
    for (int i = 0; i < Columns * Rows; ++i) {
      const int x = i % Columns * TileWidth, y = i / Columns * TileHeight;
      const SDL_Rect area{x, y, TileWidth, TileHeight};
      SDL_RenderCopy(renderer, tile, nullptr, &area);
      const Text& text = texts[i];
      const SDL_Rect place{
          x + (TileWidth - text.width) / 2, y + (TileHeight - text.height) / 2, text.width, text.height};
      SDL_RenderCopy(renderer, text.texture, nullptr, &place);
    }
    SDL_RenderFlush(renderer);
  }
  SDL_DestroyRenderer(renderer);  // also frees its textures
  SDL_FreeSurface(surface);
}
BENCHMARK(DrawnByBareSdl)->Unit(benchmark::kMicrosecond);
