#include "app/app_init.h"

#include <climits>

#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "core/coroutine_ex.h"
#include "core/log_header.h"
#include "core/system_def.h"
#include "engine/device.h"
#include "engine/format.h"
#include "engine/graphics.h"
#include "net/network_manager.h"
#include "ui/system_popup.h"

COMPONENT(AppInit, Component) {}

using engine::Device, NetworkVeltrane::NetworkManager;

static constexpr float StartDelay = 0.1f;  // seconds that the scene AppInit stays before AppStart is loaded

void AppInit::OnCreated() {
  Device::multi_touch = false;
  if (instance) throw std::runtime_error(LogHeader::Function + "already exist instance");
  instance = this;
  SystemDef::monoCoroutineExcute = this;
  ShowFrameLog = false;
  InitOnce();
}

void AppInit::InitOnce() {
  if (std::exchange(IsInit, true)) return;
  engine::Scenes::Keep(object());
  VeltraneApp::Instance().Init_VeltraneApp(*this);
  if (!Device::development) return;
  const engine::AssetRef console = engine::Resources::Load("UI/DevConsole", engine::AssetKind::Template);
  if (console) console->AsTemplate().Instantiate(SceneObject::Root());
}

void AppInit::OnStart() {
  if (instance.get() != this) return;
  if (engine::Scenes::ActiveName() == SCENE_NAME)
    CoroutineEx::StartWaitThenCallback(
        *this, StartDelay, [] { engine::Scenes::Load(SceneChangeManager::SceneName_AppStart); });
  Device::runs_in_background = true;
}

void AppInit::OnFrame() {
  if (instance.get() != this) return;
  deltaTime += (engine::Clock::real_delta - deltaTime) * 0.1f;
  UpdateFrameRateLabel();
}

void AppInit::UpdateFrameRateLabel() {
  if (!ShowFrameLog && !frame_rate_label_) return;
  if (!frame_rate_label_) {
    SceneObject& overlay = object().AddChild("FrameRate");
    Canvas& canvas = overlay.Add<Canvas>();
    canvas.sorting = INT_MAX;
    canvas.match = 1;  // the text grows with the height of the screen
    frame_rate_label_ = &overlay.AddChild("Text").Add<Label>();
    frame_rate_label_->touchable = false;
    frame_rate_label_->align = Align::TopLeft;
    frame_rate_label_->color = Color{0, 1, 1, 1};
    frame_rate_label_->fontSize = canvas.reference->y * 0.02f;
    frame_rate_label_->object().Add<Rectangle>().FillParent();
  }
  frame_rate_label_->SetObjectActive(ShowFrameLog);
  frame_rate_label_->text = engine::Format("Frame({0:0.}fps)", 1 / deltaTime);
}

void AppInit::OnQuit() {
  if (instance.get() != this) return;
  Network().DisconnectLoginServer();
  Network().DisconnectBattleServer();
}

void AppInit::AddExceptionHandler() {
  engine::ErrorReported.Add({this, [this](std::string fault) { SendLog(fault, ""); }});
}

void AppInit::SendLog(const std::string& msg, const std::string&) { SystemPopup::ShowPopup(msg); }
