// Packs the content: pack CONTENT OUT. Writes what is built into the client as OUT/built_in, and what the patch server
// offers into OUT/patch.
#include <algorithm>
#include <cstdio>
#include <set>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/files.h"
#include "content/tool/packer.h"
#include "content/tool/pictures.h"
#include "content/tool/rows.h"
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
    AddTables();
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
          const std::string filled = Fill(text, values);
          NotePictures(filled);
          packer_.Add(place + name + to, filled);
          if (to == ".template") template_paths_.push_back(name);
        });
      });
  }

  void NotePictures(std::string_view json) {
    constexpr std::string_view Begin = "\"Picture/";
    for (size_t at = json.find(Begin); at != json.npos; at = json.find(Begin, at)) {
      const size_t end = json.find('"', ++at);
      named_pictures_.emplace(json.substr(at, end - at));
    }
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
          if (colon == line.npos || line.find(' ') < colon) continue;  // a remark
          In(line.substr(0, colon),
             [&] { packer_.Add("Sound/" + line.substr(0, colon) + ".wav", ToWav(line.substr(colon + 1))); });
        }
      });
  }

  void AddTables() {
    for (const auto& [name, json] : ReadTables(folder_ / "tables")) {
      NotePictures(json);
      packer_.Add(name + ".bytes", json, Packer::Root::Table);
    }
  }

  void AddPictures(const std::filesystem::path& drawn) {
    Sketches sketches;
    sketches.ReadPalette(ReadFile(folder_ / "palette.txt"));
    for (const std::string& file : FilesBelow(folder_ / "parts", ".svg"))
      In(folder_ / "parts" / file, [&] { sketches.ReadParts(ReadFile(folder_ / "parts" / (file + ".svg"))); });
    for (const std::string& part : sketches.PartNames())
      if (const size_t slash = part.find('/'); slash != part.npos)
        lists_.Add(part.substr(0, slash), part.substr(slash + 1));

    std::vector<Drawing> drawings;
    for (const std::string& file : FilesBelow(folder_ / "pictures", ".svg"))
      In(folder_ / "pictures" / file, [&] {
        const std::string sketch = ReadFile(folder_ / "pictures" / (file + ".svg"));
        lists_.Each(file, [&](const std::string& name, const Values& values) {
          drawings.push_back({"Picture/" + name + ".png", sketches.Draw(sketch, values)});
        });
      });
    const auto names = engine::FromJson<engine::Members<std::string>>(ReadFile(folder_ / "names.json"));
    for (const auto& [name, of] : names) {
      const auto picture = std::ranges::find(drawings, "Picture/" + of + ".png", &Drawing::path);
      if (picture == drawings.end()) throw std::runtime_error("names.json: there is no picture " + of);
      drawings.push_back({name + ".png", picture->svg});
    }
    for (const Drawing& drawing : drawings) named_pictures_.erase(drawing.path.substr(0, drawing.path.rfind('.')));
    std::string missing;
    for (const std::string& path : named_pictures_) {
      missing += path + "\n";
      drawings.push_back(
          {path + ".png", sketches.Draw(R"(<svg viewBox="0 0 128 128"><use part="missing" label="{label}"/></svg>)",
                                        {{"label", path.substr(path.rfind('/') + 1)}})});
    }
    WriteFile(drawn / "missing.txt", missing);
    if (!missing.empty())
      std::fprintf(stderr, "%zu pictures are missing: see drawn/missing.txt\n", named_pictures_.size());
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
  std::set<std::string> named_pictures_;  // by templates and tables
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
