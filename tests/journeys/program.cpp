#include "tests/journeys/program.h"

#include <filesystem>

#include <fmt/format.h>

#include "core/address_config.h"
#include "core/asset_bundle_manager.h"
#include "engine/device.h"
#include "engine/graphics.h"
#include "engine/input.h"
#include "engine/main_thread.h"
#include "engine/phases.h"
#include "engine/scenes.h"
#include "engine/window.h"
#include "tests/tutorial/pupil.h"
#include "tests/wait_until.h"

namespace tests {

static std::string TestName() {
  const auto* test = testing::UnitTest::GetInstance()->current_test_info();
  std::string name = fmt::format("{}.{}", test->test_suite_name(), test->name());
  std::ranges::replace(name, '/', '-');  // parameterized tests have slashes in their names
  return name;
}

Program::Program(std::string version_file) : version_file_(std::move(version_file)) {
  usual_folder_ = std::exchange(engine::Device::data_folder, device_.At("data"));
  if (const char* folder = std::getenv("SOUNDS")) recording_.emplace(fmt::format("{}/{}.wav", folder, TestName()));
  Start();
}

// Saves a picture of the screen in the build folder, and prints the texts on it.
static void ShowWhereItStopped() {
  const auto folder = std::filesystem::absolute(PackedFolder()).parent_path().parent_path() / "stopped";
  const std::string picture = folder / (TestName() + ".png");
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

Program::~Program() {
  if (testing::Test::HasFailure()) ShowWhereItStopped();
  End();
}

void Program::Start() {
  AddressConfig::patch_url_override = version_file_;
  engine::Device::data_folder = device_.At("data");
  if (!engine::Scenes::Load("AppInit")) throw std::runtime_error("the program was built without its first scene");
}

void Program::End() {
  engine::Steps::Run(engine::Steps::Quit, &Component::OnQuit);
  AssetBundleManager::Instance().Core.Clear();
  EndGame();
  engine::Device::data_folder = usual_folder_;
}

// Waits until all downloads have ended. Game time runs faster than a busy machine answers, so that downloads would time
// out and start again.
void Program::AwaitDownloads() {
  if (engine::MainThread::wait_for_network) return;  // waits for downloads itself, except those that never end
  WaitUntil([] { return !engine::TransfersOpen(); }, [] { engine::RunTransfers(20); });
}

static SceneObject* FindBelow(SceneObject& object, std::string_view name, bool hidden) {
  if (!hidden && !object.active()) return nullptr;
  if (object.name == name) return &object;
  // The object that is drawn last lies on top, so a player would press that one.
  for (size_t i = object.children().size(); i-- > 0;)
    if (SceneObject* found = FindBelow(*object.children()[i], name, hidden)) return found;
  return nullptr;
}

Ref<SceneObject> Program::Find(const std::string& path) const {
  const size_t slash = path.find('/');
  SceneObject* first = nullptr;
  for (const bool hidden : {false, true})
    if (!first) first = FindBelow(SceneObject::Root(), path.substr(0, slash), hidden);
  return first && slash != path.npos ? first->Find(std::string_view(path).substr(slash + 1)) : Ref(first);
}

void Program::Tap(const std::string& path) {
  const Ref target = Find(path);
  if (!target || !target->Shown()) throw std::runtime_error("nobody can press " + path);
  Vector2 at = engine::Input::ScreenCenter(*target);
  engine::Input::Press(at);
  engine::RunFrame(Step);  // a finger stays longer than a frame; the target may move or disappear meanwhile
  if (target && target->Shown()) at = engine::Input::ScreenCenter(*target);
  engine::Input::Release(at);
  engine::RunFrame(Step);
}

std::string Program::Text(const std::string& path) const {
  const Ref found = Find(path);
  const Ref label = found ? found->GetInChildren<Label>() : nullptr;
  return label ? *label->text : "";
}

static int Count(const SceneObject& object) {
  int count = 1;
  for (const SceneObject* child : object.children()) count += Count(*child);
  return count;
}

int Program::Objects() { return Count(SceneObject::Root()); }

void Recognize(const SceneObject& object, std::unordered_set<std::string>& names) {
  if (!names.contains(object.name))
    if (const Ref canvas = object.GetInParent<Canvas>(); !canvas || canvas->enabled()) names.insert(object.name);
  for (const SceneObject* child : object.children())
    if (child->active()) Recognize(*child, names);
}

}  // namespace tests
