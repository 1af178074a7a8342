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
  // Change this when the tool makes other files from the same texts: then all of them are made again.
  constexpr std::string_view OutputVersion = "7";
  const std::filesystem::path index_file = folder / "index.json";
  std::map<std::string, std::string> old_hashes;  // hash of the text that each file was made from
  if (std::filesystem::exists(index_file))
    for (auto& [path, text] : engine::FromJson<Index>(ReadFile(index_file))) old_hashes[path] = text;
  Index new_hashes;
  for (const Recipe& recipe : recipes)
    new_hashes.emplace_back(recipe.path, Hash(recipe.text + std::string(OutputVersion)));

  std::vector<engine::PackedAsset> made(recipes.size());
  std::atomic<size_t> next = 0;
  std::mutex faults_mutex;
  std::string faults;
  const auto work = [&] {
    for (size_t i = next++; i < recipes.size(); i = next++) {
      const std::string& path = recipes[i].path;
      made[i].path = path;
      try {
        const auto old = old_hashes.find(path);
        if (old != old_hashes.end() && old->second == new_hashes[i].second && std::filesystem::exists(folder / path)) {
          made[i].bytes = ReadFile(folder / path);
        } else {
          made[i].bytes = recipes[i].make(recipes[i].text);
          WriteFile(folder / path, made[i].bytes);
        }
      } catch (const std::exception& fault) {
        const std::lock_guard lock(faults_mutex);
        faults += fmt::format("{}: {}\n", path, fault.what());
      }
    }
  };
  {
    std::vector<std::jthread> threads(std::max(1u, std::thread::hardware_concurrency()));
    for (std::jthread& thread : threads) thread = std::jthread(work);
  }
  if (!faults.empty()) throw std::runtime_error(faults);
  for (const auto& [path, _] : new_hashes) old_hashes.erase(path);
  for (const auto& [path, _] : old_hashes) std::filesystem::remove(folder / path);
  WriteFile(index_file, engine::ToJson(new_hashes, true));
  return made;
}

}  // namespace content
