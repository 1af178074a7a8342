// compare_pictures OLD NEW CHANGED compares the pictures that have the same name in the folders OLD and NEW. For each
// pair that differs, it saves a picture in the folder CHANGED, with the old and the new one side by side. The saved
// pictures are numbered, beginning with the greatest difference. Everything that was in CHANGED before is deleted.
#include <algorithm>
#include <filesystem>
#include <set>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/files.h"
#include "engine/window.h"
#include "engine/workers.h"

using engine::Pixels;

namespace {

using Names = std::set<std::string>;

struct Change {
  int changed_pixels;
  std::string name;
  auto operator<=>(const Change&) const = default;
};

Names FindPictures(const std::string& folder) {
  Names names;
  for (const auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().extension() == ".png") names.insert(file.path().stem());
  return names;
}

Names Without(const Names& names, const Names& others) {
  Names rest;
  std::ranges::set_difference(names, others, std::inserter(rest, rest.end()));
  return rest;
}

struct Pair {
  Pixels old_picture, new_picture;
  int width = std::max(old_picture.width, new_picture.width);
  int height = std::max(old_picture.height, new_picture.height);

  static std::uint32_t ColorAt(const Pixels& picture, int x, int y) {  // 0 outside the picture
    return x < picture.width && y < picture.height ? picture.colors[static_cast<size_t>(y * picture.width + x)] : 0;
  }
  // Mixes a color with white: one quarter of the color, three quarters of white. The result is opaque.
  static std::uint32_t Pale(std::uint32_t color) { return 0xFFC0C0C0 + (color >> 2 & 0x3F3F3F); }
  int CountChangedPixels(int left, int top, int right, int bottom) const {
    int changed = 0;
    for (int y = top; y < std::min(bottom, height); ++y)
      for (int x = left; x < std::min(right, width); ++x)
        changed += ColorAt(old_picture, x, y) != ColorAt(new_picture, x, y);
    return changed;
  }
  // Returns a picture with the old picture on the left and the new one on the right. Blocks without any difference are
  // pale, so that the differences stand out.
  Pixels SideBySide() const {
    constexpr int Block = 16;  // width and height in pixels
    const auto size = static_cast<size_t>(width) * static_cast<size_t>(height);
    Pixels joined{2 * width, height, std::vector<std::uint32_t>(2 * size)};
    const auto copy_block = [&](const Pixels& picture, int left, int top, int offset, bool is_pale) {
      for (int y = top; y < std::min(top + Block, height); ++y)
        for (int x = left; x < std::min(left + Block, width); ++x) {
          const std::uint32_t color = ColorAt(picture, x, y);
          joined.colors[static_cast<size_t>(y * joined.width + offset + x)] = is_pale ? Pale(color) : color;
        }
    };
    for (int top = 0; top < height; top += Block)
      for (int left = 0; left < width; left += Block) {
        const bool is_equal = CountChangedPixels(left, top, left + Block, top + Block) == 0;
        copy_block(old_picture, left, top, 0, is_equal);
        copy_block(new_picture, left, top, width, is_equal);
      }
    return joined;
  }
};

std::string ReadFile(const std::string& folder, const std::string& name) {
  return engine::ReadFile(fmt::format("{}/{}.png", folder, name)).value();
}

Pair ReadPair(const std::string& old_folder, const std::string& new_folder, const std::string& name) {
  return {engine::ReadPicture(ReadFile(old_folder, name)), engine::ReadPicture(ReadFile(new_folder, name))};
}

// Returns those of the given pictures that differ, beginning with the greatest difference.
std::vector<Change> FindChanges(const std::string& old_folder, const std::string& new_folder, const Names& names) {
  std::vector<Change> changes;
  for (const std::string& name : names) {
    if (ReadFile(old_folder, name) == ReadFile(new_folder, name)) continue;
    const Pair pair = ReadPair(old_folder, new_folder, name);
    if (const int count = pair.CountChangedPixels(0, 0, pair.width, pair.height)) changes.push_back({count, name});
  }
  std::ranges::sort(changes, std::greater());
  return changes;
}

void SaveChanges(const std::string& old_folder, const std::string& new_folder, const std::vector<Change>& changes,
    const std::string& changed_folder) {
  std::filesystem::remove_all(changed_folder);
  std::filesystem::create_directories(changed_folder);
  std::vector<std::future<bool>> saved;
  for (const auto& [changed_pixels, name] : changes) {
    const std::string file = fmt::format("{}/{:03} {}.png", changed_folder, saved.size() + 1, name);
    saved.push_back(engine::RunInBackground(
        [=] { return engine::SavePicture(ReadPair(old_folder, new_folder, name).SideBySide(), file); }));
  }
  for (auto& result : saved)
    if (!result.get()) throw std::runtime_error("a picture can't be saved");
}

void Compare(const std::string& old_folder, const std::string& new_folder, const std::string& changed_folder) {
  const Names old_names = FindPictures(old_folder);
  const Names new_names = FindPictures(new_folder);
  const Names added = Without(new_names, old_names);
  const Names removed = Without(old_names, new_names);
  const std::vector<Change> changes = FindChanges(old_folder, new_folder, Without(new_names, added));
  SaveChanges(old_folder, new_folder, changes, changed_folder);

  const auto print_names = [](std::string_view title, const Names& names) {
    if (!names.empty()) fmt::print("{}: {}\n", title, fmt::join(names, ", "));
  };
  fmt::print("{} pictures are the same, {} differ\n", new_names.size() - added.size() - changes.size(), changes.size());
  for (const auto& [changed_pixels, name] : changes) fmt::print("{:9} pixels: {}\n", changed_pixels, name);
  print_names("new", added);
  print_names("removed", removed);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 4) {
    fmt::print(stderr, "usage: compare_pictures OLD NEW CHANGED\n");
    return 1;
  }
  try {
    Compare(argv[1], argv[2], argv[3]);
  } catch (const std::exception& fault) {
    fmt::print(stderr, "{}\n", fault.what());
    return 1;
  }
}
