// Compares the pictures of two folders: compare_pictures BEFORE AFTER CHANGED. Puts those that differ into CHANGED,
// before and after side by side, the most changed first. Parts that are the same are pale there.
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
  int pixels;
  std::string name;
  auto operator<=>(const Change&) const = default;
};

Names PicturesIn(const std::string& folder) {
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
  Pixels before, after;
  int width = std::max(before.width, after.width), height = std::max(before.height, after.height);

  static std::uint32_t ColorAt(const Pixels& picture, int x, int y) {
    return x < picture.width && y < picture.height ? picture.colors[static_cast<size_t>(y * picture.width + x)] : 0;
  }
  int CountChangedPixels(int left, int top, int right, int bottom) const {
    int changed = 0;
    for (int y = top; y < std::min(bottom, height); ++y)
      for (int x = left; x < std::min(right, width); ++x) changed += ColorAt(before, x, y) != ColorAt(after, x, y);
    return changed;
  }
  // Returns both pictures, with the blocks that are the same in pale colours.
  Pixels SideBySide() const {
    constexpr int Block = 16;  // pixels; a changed dot alone would be hard to find
    const auto size = static_cast<size_t>(width) * static_cast<size_t>(height);
    Pixels joined{2 * width, height, std::vector<std::uint32_t>(2 * size)};
    const auto pale = [](std::uint32_t color) { return 0xFFC0C0C0 + (color >> 2 & 0x3F3F3F); };
    for (int top = 0; top < height; top += Block)
      for (int left = 0; left < width; left += Block) {
        const bool same = CountChangedPixels(left, top, left + Block, top + Block) == 0;
        for (int y = top; y < std::min(top + Block, height); ++y)
          for (int x = left; x < std::min(left + Block, width); ++x)
            for (const auto& [picture, offset] : {std::pair{&before, 0}, {&after, width}}) {
              const std::uint32_t color = ColorAt(*picture, x, y);
              joined.colors[static_cast<size_t>(y * joined.width + offset + x)] = same ? pale(color) : color;
            }
      }
    return joined;
  }
};

void Compare(const std::string& before, const std::string& after, const std::string& changed) {
  const auto bytes = [](const std::string& folder, const std::string& name) {
    return engine::ReadFile(fmt::format("{}/{}.png", folder, name)).value();
  };
  const auto read_pair = [=](const std::string& name) {
    return Pair{engine::ReadPicture(bytes(before, name)), engine::ReadPicture(bytes(after, name))};
  };
  const Names old_names = PicturesIn(before);
  const Names new_names = PicturesIn(after);
  const Names added = Without(new_names, old_names);
  const Names removed = Without(old_names, new_names);
  std::vector<Change> changes;
  for (const std::string& name : Without(new_names, added)) {
    if (bytes(before, name) == bytes(after, name)) continue;
    const Pair both = read_pair(name);
    if (const int pixels = both.CountChangedPixels(0, 0, both.width, both.height)) changes.push_back({pixels, name});
  }
  std::ranges::sort(changes, std::greater());

  std::filesystem::remove_all(changed);
  std::filesystem::create_directories(changed);
  std::vector<std::future<bool>> saved;
  for (const auto& [pixels, name] : changes)
    saved.push_back(
        engine::RunInBackground([=, file = fmt::format("{}/{:03} {}.png", changed, saved.size() + 1, name)] {
      return engine::SavePicture(read_pair(name).SideBySide(), file);
    }));
  for (auto& result : saved)
    if (!result.get()) throw std::runtime_error("the disk takes no more pictures");

  const auto list = [](std::string_view what, const Names& names) {
    if (!names.empty()) fmt::print("{}: {}\n", what, fmt::join(names, ", "));
  };
  fmt::print("{} pictures are the same, {} differ\n", new_names.size() - added.size() - changes.size(), changes.size());
  for (const auto& [pixels, name] : changes) fmt::print("{:9} pixels: {}\n", pixels, name);
  list("new", added);
  list("gone", removed);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 4) {
    fmt::print(stderr, "compare_pictures BEFORE AFTER CHANGED\n");
    return 1;
  }
  try {
    Compare(argv[1], argv[2], argv[3]);
  } catch (const std::exception& fault) {
    return fmt::print(stderr, "{}\n", fault.what()), 1;
  }
}
