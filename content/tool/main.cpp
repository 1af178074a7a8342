// Packs the content: pack CONTENT OUT. Writes what is built into the client as OUT/built_in, and what the patch server
// offers into OUT/patch.
#include <cstdio>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/files.h"
#include "content/tool/packer.h"
#include "content/tool/pictures.h"
#include "content/tool/sketches.h"
#include "content/tool/sounds.h"

namespace content {
namespace {

class Content {
 public:
  explicit Content(const std::filesystem::path& folder) : folder_(folder), lists_(Lists::Read(folder / "lists.json")) {}

  void Pack(const std::filesystem::path& out) {
    AddTexts("templates", ".json", ".template");
    AddTexts("scenes", ".json", ".scene", "Scene/");
    AddTexts("animations", ".json", ".asset", "Animation/");
    AddFiles();
    AddSounds();
    AddPictures(out / "drawn");
    AddTemplateNames();
    std::vector<std::string> built_in;
    std::istringstream lines(ReadFile(folder_ / "built_in.txt"));
    for (std::string line; lines >> line;) built_in.push_back(line);
    packer_.WriteBuiltIn(built_in, out / "built_in");
    packer_.WriteBundles(out / "patch");
  }

 private:
  // Tells in which file a fault lies.
  template <class F>
  static void In(const std::filesystem::path& file, F work) {
    try {
      work();
    } catch (const std::exception& fault) {
      throw std::runtime_error(fmt::format("{}: {}", file.string(), fault.what()));
    }
  }

  void AddTexts(const std::string& folder, std::string_view from, const std::string& to,
                const std::string& place = "") {
    for (const std::string& file : FilesBelow(folder_ / folder, from))
      In(folder_ / folder / file, [&] {
        const std::string text = ReadFile((folder_ / folder / file).string().append(from));
        lists_.Each(file, [&](const std::string& name, const Values& values) {
          packer_.Add(place + name + to, Fill(text, values));
          if (to == ".template") template_paths_.push_back(name);
        });
      });
  }

  void AddFiles() {
    for (const std::string& file : FilesBelow(folder_ / "files", ".json"))
      packer_.Add(file + ".json", ReadFile(folder_ / "files" / (file + ".json")));
  }

  void AddSounds() {
    for (const std::string& file : FilesBelow(folder_ / "sounds", ".txt"))
      In(folder_ / "sounds" / file, [&] {
        std::istringstream lines(ReadFile(folder_ / "sounds" / (file + ".txt")));
        for (std::string line; std::getline(lines, line);) {
          const size_t colon = line.find(':');
          if (colon == line.npos) continue;
          In(line.substr(0, colon),
             [&] { packer_.Add("Sound/" + line.substr(0, colon) + ".wav", ToWav(line.substr(colon + 1))); });
        }
      });
  }

  void AddPictures(const std::filesystem::path& drawn) {
    Sketches sketches;
    sketches.ReadPalette(ReadFile(folder_ / "palette.txt"));
    for (const std::string& file : FilesBelow(folder_ / "parts", ".svg"))
      In(folder_ / "parts" / file, [&] { sketches.ReadParts(ReadFile(folder_ / "parts" / (file + ".svg"))); });
    for (const std::string& figure : sketches.PartsBelow("figure/")) lists_.Add("figure", figure);

    std::vector<Drawing> drawings;
    for (const std::string& file : FilesBelow(folder_ / "pictures", ".svg"))
      In(folder_ / "pictures" / file, [&] {
        const std::string sketch = ReadFile(folder_ / "pictures" / (file + ".svg"));
        lists_.Each(file, [&](const std::string& name, const Values& values) {
          drawings.push_back({"Picture/" + name + ".png", sketches.Draw(sketch, values)});
        });
      });
    for (engine::PackedAsset& picture : Rasterize(drawings, drawn)) packer_.Add(picture.path, std::move(picture.bytes));
  }

  // Templates are asked for by their file's name. One that several share belongs to none of them.
  void AddTemplateNames() {
    engine::Members<std::string> names;
    for (const std::string& path : template_paths_) {
      const std::string name = path.substr(path.rfind('/') + 1);
      if (std::string* taken = names.Find(name))
        taken->clear();
      else
        names.emplace_back(name, path);
    }
    std::erase_if(names, [](const auto& one) { return one.second.empty(); });
    packer_.Add("PREFAB_CONST_DATA.json", engine::ToJson(names, true), Packer::Root::Table);
  }

  const std::filesystem::path folder_;
  Lists lists_;
  Packer packer_;
  std::vector<std::string> template_paths_;
};

}  // namespace
}  // namespace content

int main(int count, char** arguments) {
  if (count != 3) return std::fputs("usage: pack CONTENT OUT\n", stderr), 2;
  try {
    content::Content(arguments[1]).Pack(arguments[2]);
  } catch (const std::exception& fault) {
    return std::fprintf(stderr, "%s\n", fault.what()), 1;
  }
}
