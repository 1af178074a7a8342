#include "tests/journeys/journey.h"

#include <filesystem>

#include <fmt/format.h>

#include "engine/device.h"
#include "engine/graphics.h"
#include "engine/window.h"
#include "tests/tutorial/pupil.h"

namespace tests {

void ShowWhereItStopped() {
  const auto* test = testing::UnitTest::GetInstance()->current_test_info();
  const auto folder = std::filesystem::absolute(PackedFolder()).parent_path().parent_path() / "stopped";
  const std::string picture = folder / fmt::format("{}.{}.png", test->test_suite_name(), test->name());
  std::filesystem::create_directories(folder);
  fmt::print("it stopped here: {}\n", picture);
  SceneObject::Root().EachInChildren<Label>([](const Label& label) {
    if (!label.shown() || label.text->empty()) return;
    const Vector2 at = OnScreen(label.object()), screen = engine::Device::screen;
    if (at.x > 0 && at.y > 0 && at.x < screen.x && at.y < screen.y)
      fmt::print("  {}: {}\n", label.object().name, *label.text);
  });
  engine::Window::OpenInMemory(1080, 1920);
  engine::RunFrame(0);
  engine::Window::Save(picture);
  engine::Window::Close();
}

}  // namespace tests
