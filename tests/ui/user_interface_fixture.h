#pragma once
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "engine/device.h"
#include "engine/input.h"
#include "tests/content.h"
#include "tests/support.h"
#include "ui/popup_manager.h"
#include "ui/tooltip_manager.h"
#include "ui/ui_manager.h"

namespace tests {

// Sets up the user interface with the game's content and tables, as the start scene does, and shows an empty page.
struct UserInterfaceTest : testing::Test {
  UserInterfaceTest() { engine::Device::SetScreen({1080, 2340}); }
  void SetUp() override {
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    Sounds().InitSoundManager();
    UI().InitManager();
    UI().LoadingUI_Init();
    UI().DownloadUI_Init();
    UI().NowUICanvas = page->Get<Canvas>();
    RunFrames(2, 0.02f);
  }

  static void Escape() {
    engine::Input::KeyDown(engine::Key::Escape);
    engine::Input::KeyUp(engine::Key::Escape);
    RunFrames(1, 0.02f);
  }
  // Presses and releases in different frames, as a finger does.
  static void Touch(const SceneObject& widget) {
    const auto [bottom_left, _, top_right, __] = widget.rectangle()->Corners();
    const Vector2 middle = widget.GetInParent<Canvas>()->ToScreen((bottom_left + top_right) * 0.5f);
    engine::Input::Press(middle);
    RunFrames(1, 0.02f);
    engine::Input::Release(middle);
    RunFrames(1, 0.02f);
  }

  const PackedContent content;
  const Scene page{R"({"name": "Page", "components": {"Canvas": {}, "CanvasScalerSetting": {}}})"};
};

}  // namespace tests
