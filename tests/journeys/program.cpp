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
#include "tests/tutorial/tutorial_player.h"
#include "tests/wait_until.h"

namespace tests {

static std::string TestName() {
  const auto* test = testing::UnitTest::GetInstance()->current_test_info();
  std::string name = fmt::format("{}.{}", test->test_suite_name(), test->name());
  std::ranges::replace(name, '/', '-');  // parameterized tests have slashes in their names
  return name;
}

Program::Program(std::string version_file_address)
    : version_file_address_(std::move(version_file_address)), previous_data_folder_(engine::Device::data_folder) {
  if (const char* folder = std::getenv("SOUNDS")) recording_.emplace(fmt::format("{}/{}.wav", folder, TestName()));
  Start();
}

// Saves a picture of the screen in the build folder, and prints the texts on it.
static void ReportLastScreen() {
  const auto folder = std::filesystem::absolute(PatchFolder()).parent_path().parent_path() / "stopped";
  const std::string picture = folder / (TestName() + ".png");
  std::filesystem::create_directories(folder);
  fmt::print("it stopped here: {}\n", picture);
  SceneObject::Root().EachInChildren<Label>([](const Label& label) {
    if (!label.shown() || label.text->empty()) return;
    const Vector2 position = ScreenPosition(label.object()), screen = engine::Device::screen;
    if (position.x > 0 && position.y > 0 && position.x < screen.x && position.y < screen.y)
      fmt::print("  {}: {}\n", label.object().name, *label.text);
  });
  engine::Window::OpenInMemory(1080, 1920);
  engine::RunFrame(0);
  engine::Window::Save(picture);
  engine::Window::Close();
}

Program::~Program() {
  if (testing::Test::HasFailure()) ReportLastScreen();
  End();
}

void Program::Start() {
  AddressConfig::version_file_url_override = version_file_address_;
  engine::Device::data_folder = device_folder_.At("data");
  if (!engine::Scenes::Load("AppInit")) throw std::runtime_error("the program was built without its first scene");
}

void Program::End() {
  engine::Steps::Run(engine::Steps::Quit, &Component::OnQuit);
  AssetBundleManager::Instance().Core.Clear();
  ResetProgram();
  engine::Device::data_folder = previous_data_folder_;
}

// Waits until all downloads have ended. The game's clock stands still meanwhile, so the downloads can't time out.
void Program::AwaitDownloads() {
  if (engine::MainThread::wait_for_network) return;  // each frame already waits for downloads
  tests::WaitUntil([] { return !engine::HasRunningTransfers(); }, [] { engine::RunTransfers(20); });
}

static SceneObject* FindInTree(SceneObject& object, std::string_view name, bool include_hidden) {
  if (!include_hidden && !object.active()) return nullptr;
  if (object.name == name) return &object;
  // Searches the last child first. It is drawn on top, so it is the one that a player would press.
  for (size_t i = object.children().size(); i-- > 0;)
    if (SceneObject* found = FindInTree(*object.children()[i], name, include_hidden)) return found;
  return nullptr;
}

Ref<SceneObject> Program::Find(const std::string& path) const {
  const size_t slash = path.find('/');
  const std::string first_name = path.substr(0, slash);
  // Prefers a visible object, since hidden objects can have the same name.
  SceneObject* first = FindInTree(SceneObject::Root(), first_name, /*include_hidden=*/false);
  if (!first) first = FindInTree(SceneObject::Root(), first_name, /*include_hidden=*/true);
  return first && slash != path.npos ? first->Find(std::string_view(path).substr(slash + 1)) : Ref(first);
}

void Program::Tap(const std::string& path) {
  const Ref target = Find(path);
  if (!target || !target->Shown()) throw std::runtime_error("nobody can press " + path);
  Vector2 position = engine::Input::ScreenCenter(*target);
  engine::Input::Press(position);
  engine::RunFrame(FrameTime);  // holds the finger down for a frame, in which the target may move or disappear
  if (target && target->Shown()) position = engine::Input::ScreenCenter(*target);
  engine::Input::Release(position);
  engine::RunFrame(FrameTime);
}

std::string Program::Text(const std::string& path) const {
  const Ref found = Find(path);
  const Ref label = found ? found->GetInChildren<Label>() : nullptr;
  return label ? *label->text : "";
}

static int CountObjects(const SceneObject& object) {
  int count = 1;
  for (const SceneObject* child : object.children()) count += CountObjects(*child);
  return count;
}

int Program::ObjectCount() { return CountObjects(SceneObject::Root()); }

void AddShownNames(const SceneObject& object, std::unordered_set<std::string>& names) {
  if (!names.contains(object.name))
    if (const Ref canvas = object.GetInParent<Canvas>(); !canvas || canvas->enabled()) names.insert(object.name);
  for (const SceneObject* child : object.children())
    if (child->active()) AddShownNames(*child, names);
}

}  // namespace tests
