#include "content/tool/workshop.h"

#include <atomic>
#include <map>
#include <mutex>
#include <thread>

#include <fmt/format.h>

#include "content/tool/files.h"

namespace content {

using Index = engine::StringMap<std::string>;

std::vector<engine::PackedAsset> Make(const std::vector<Recipe>& recipes, const std::filesystem::path& folder) {
  constexpr std::string_view Manner = "7";  // change it when the tool's output changes: then all is made again
  const std::filesystem::path index = folder / "index.json";
  std::map<std::string, std::string> before;  // hash of the text that each file was made from
  if (std::filesystem::exists(index))
    for (auto& [path, text] : engine::FromJson<Index>(ReadFile(index))) before[path] = text;
  Index now;
  for (const Recipe& recipe : recipes) now.emplace_back(recipe.path, Hash(recipe.text + std::string(Manner)));

  std::vector<engine::PackedAsset> made(recipes.size());
  std::atomic<size_t> next = 0;
  std::mutex reporting;
  std::string faults;
  const auto work = [&] {
    for (size_t i = next++; i < recipes.size(); i = next++) {
      const std::string& path = made[i].path = recipes[i].path;
      try {
        const auto old = before.find(path);
        if (old != before.end() && old->second == now[i].second && std::filesystem::exists(folder / path))
          made[i].bytes = ReadFile(folder / path);
        else
          WriteFile(folder / path, made[i].bytes = recipes[i].make(recipes[i].text));
      } catch (const std::exception& fault) {
        const std::lock_guard lock(reporting);
        faults += fmt::format("{}: {}\n", path, fault.what());
      }
    }
  };
  {
    std::vector<std::jthread> threads(std::max(1u, std::thread::hardware_concurrency()));
    for (std::jthread& thread : threads) thread = std::jthread(work);
  }
  if (!faults.empty()) throw std::runtime_error(faults);
  for (const auto& [path, _] : now) before.erase(path);
  for (const auto& [path, _] : before) std::filesystem::remove(folder / path);
  WriteFile(index, engine::ToJson(now, true));
  return made;
}

}  // namespace content
