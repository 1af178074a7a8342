// "pack CONTENT OUT" packs the folder CONTENT, and reports all mistakes in its data tables. It writes:
//
//   OUT/built_in              the assets that are built into the client
//   OUT/patch                 the files for the patch server
//   OUT/made, OUT/prepared    cache of pictures and sounds: the next run makes only those whose sources have changed
#include <algorithm>
#include <cstdio>
#include <set>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/files.h"
#include "content/tool/json_files.h"
#include "content/tool/make_assets.h"
#include "content/tool/packer.h"
#include "content/tool/rows.h"
#include "content/tool/sounds.h"
#include "content/tool/svg_expander.h"
#include "content/tool/svg_to_png.h"
#include "content/tool/table_checks.h"
#include "content/tool/template_expander.h"
#include "engine/picture_file.h"
#include "table_key.h"
#include "tables/any_table.h"
#include "tables/card_tables.h"
#include "tables/cipher.h"

namespace content {
namespace {

std::string PreparePicture(const std::string& png) { return engine::PictureFile(png).MakePreparedFile(); }

class Content {
 public:
  explicit Content(const std::filesystem::path& folder) : folder_(folder), lists_(Lists::Read(folder / "lists.json")) {
    svg_expander_.ReadPalette(ReadFile(folder / "palette.txt"));
    ForEachFile("parts", ".svg", [&](const std::string&, const std::string& text) { svg_expander_.ReadParts(text); });
    // Parts are drawings that pictures can use. A part with a slash in its name also becomes an entry of a list:
    // "figure/Posy" becomes the entry "Posy" of the list "figure". A file named "{figure}.svg" makes one picture for
    // each entry of this list.
    for (const auto& [part, defaults] : svg_expander_.DefaultsOfParts())
      if (const size_t slash = part.find('/'); slash != part.npos)
        lists_.Add(part.substr(0, slash), part.substr(slash + 1), defaults);
  }

  void Pack(const std::filesystem::path& out) {
    const TemplateExpander expander(ReadJsonFile(folder_ / "widgets.json"),
        [this](std::string_view color) { return svg_expander_.ReplaceColors(color); });
    AddJsonFiles("templates", ".template", "", &expander);
    AddJsonFiles("scenes", ".scene", "Scene/", &expander);
    AddJsonFiles("animations", ".asset", "Motion/");
    AddJsonFiles("files", ".json");
    tables_ = ReadTables(folder_ / "tables");
    AddTables();
    AddPictures();
    AddSounds();
    ReplaceMissingAssets(out / "made");
    // Pictures are first drawn as PNG files, which people can look at, then converted to the format that the client
    // loads.
    std::vector<Recipe> pictures;
    for (engine::PackedAsset& asset : MakeAssets(recipes_, out / "made"))
      if (asset.path.ends_with(".png"))
        pictures.push_back({asset.path, std::move(asset.bytes), PreparePicture});
      else
        packer_.Add(asset.path, std::move(asset.bytes));
    for (engine::PackedAsset& picture : MakeAssets(pictures, out / "prepared"))
      packer_.Add(picture.path, std::move(picture.bytes));
    AddTemplateNames();

    std::vector<std::string> built_in_prefixes;
    std::istringstream lines(ReadFile(folder_ / "built_in.txt"));
    for (std::string line; lines >> line;) built_in_prefixes.push_back(line);
    packer_.WriteBuiltIn(built_in_prefixes, out / "built_in");
    packer_.WriteBundles(out / "patch");
  }

  // Returns the mistakes in the data tables, a line each. To be called after Pack.
  std::vector<std::string> LoadAndCheckTables() {
    // Leaves out translations, such as STRINGTABLEDATA_ENGLISH. The game has no separate tables for them: it loads the
    // texts in the player's language into STRINGTABLEDATA.
    for (const auto& [name, json] : tables_)
      if (!name.starts_with("STRINGTABLEDATA_")) WithNameInErrors(name, [&] { AnyTable::Named(name).load(json); });
    return CheckTables([&](const std::string& name, engine::AssetKind kind) {
      return packer_.Has(kind == engine::AssetKind::Scene ? "Scene/" + name : name) ||
             (kind == engine::AssetKind::Template && template_names_.Find(name));
    });
  }

 private:
  // Calls back for each file in the folder and its subfolders, with its path and its text. The path is relative to the
  // folder, and has no extension.
  void ForEachFile(const std::string& folder, const std::string& extension,
      engine::Callback<const std::string&, const std::string&> call) const {
    for (const std::string& path : FindRelativePaths(folder_ / folder, extension)) {
      const std::string file = (folder_ / folder / path).string() + extension;
      WithNameInErrors(file, [&] { call(path, ReadFile(file)); });
    }
  }

  // Throws if the text still contains a placeholder for a member of a list, such as "{rating.color}". The entry of the
  // list then has no such member.
  static void CheckAllPlaceholdersReplaced(const std::string& json, const std::string& path, const Values& values) {
    for (const auto& [name, _] : values) {
      const size_t begin = json.find("{" + name + ".");
      if (begin == json.npos) continue;
      const size_t end = json.find('}', begin) + 1;
      throw std::runtime_error(fmt::format("{}: there is no value for {}", path, json.substr(begin, end - begin)));
    }
  }

  // Adds the JSON files of the folder as assets with the given extension. `expander` is only for templates and scenes,
  // which are written in a short form.
  void AddJsonFiles(const std::string& folder, const std::string& extension, const std::string& asset_folder = "",
      const TemplateExpander* expander = nullptr) {
    ForEachFile(folder, ".json", [&](const std::string& file, const std::string& text) {
      // A file such as "{avatar}.json" becomes an asset for each entry of the list "avatar".
      lists_.ForEachPath(file, [&](const std::string& path, const Values& values) {
        std::string json = values.empty() ? text : ReplacePlaceholders(text, values);
        CheckAllPlaceholdersReplaced(json, path, values);
        if (expander) {
          json = expander->Expand(json);
          CheckAnimations(json, folder_ / "animations");
        } else {
          CheckSyntax(json);
        }
        CollectUsedPaths(json);
        packer_.Add(asset_folder + path + extension, json);
        if (extension == ".template") template_paths_.push_back(path);
      });
    });
  }

  void AddTables() {
    for (const auto& [name, json] : tables_) {
      CollectUsedPaths(json);
      packer_.Add(name + ".bytes", TableCipher::Encrypt(json, TableKey), Packer::Root::Table);
    }
    for (const auto& card : engine::FromJson<List<TBL::CARDDATA>>(tables_.at("CARDDATA")))
      if (!card.VideoPath.empty()) packer_.AddFilm(card.VideoPath + ".mp4");
  }

  void AddPictures() {
    ForEachFile("pictures", ".svg", [&](const std::string& file, const std::string& svg) {
      lists_.ForEachPath(file, [&](const std::string& path, const Values& values) {
        recipes_.push_back({"Picture/" + path + ".png", svg_expander_.Expand(svg, values), SvgToPng});
      });
    });
    // The game's code loads some pictures by fixed paths. For each of these paths, names.json contains the picture's
    // path in the folder "pictures".
    for (const auto& [fixed_path, path] :
        engine::FromJson<engine::StringMap<std::string>>(ReadJsonFile(folder_ / "names.json"))) {
      const auto picture = std::ranges::find(recipes_, "Picture/" + path + ".png", &Recipe::path);
      if (picture == recipes_.end()) throw std::runtime_error("names.json: there is no picture " + path);
      recipes_.push_back({fixed_path + ".png", picture->source_data, SvgToPng});
    }
  }

  void AddSounds() {
    ForEachFile("sounds", ".txt", [&](const std::string&, const std::string& text) {
      std::istringstream lines(text);
      for (std::string line; std::getline(lines, line);) {
        while (lines.peek() == ' ') {  // indented lines continue the sound
          std::string continuation;
          std::getline(lines, continuation);
          line += continuation;
        }
        const size_t colon = line.find(':');
        if (colon == line.npos || line.find(' ') < colon) continue;  // a comment, since it does not begin with "Name:"
        recipes_.push_back({"Sound/" + line.substr(0, colon) + ".ogg", line.substr(colon + 1), NotesToOgg});
      }
    });
  }

  // Finds the pictures and sounds that a JSON text uses, and adds their paths to `used_paths_`.
  void CollectUsedPaths(std::string_view json) {
    for (const std::string_view prefix : {"\"Picture/", "\"Sound/"}) {
      for (size_t quote = json.find(prefix); quote != json.npos; quote = json.find(prefix, quote + 1)) {
        const size_t begin = quote + 1, end = json.find('"', begin);
        used_paths_.emplace(json.substr(begin, end - begin));
      }
    }
  }

  // Replaces missing pictures by a labelled tile, and missing sounds by a short tone. Lists them in missing.txt.
  void ReplaceMissingAssets(const std::filesystem::path& folder) {
    std::set<std::string> missing_paths = used_paths_;
    for (const Recipe& recipe : recipes_) missing_paths.erase(recipe.path.substr(0, recipe.path.rfind('.')));
    std::string list;
    for (const std::string& path : missing_paths) {
      list += path + "\n";
      if (path.starts_with("Sound/")) {
        recipes_.push_back({path + ".ogg", "300 wood C6", NotesToOgg});
      } else {
        const Values label{{"label", path.substr(path.rfind('/') + 1)}};
        constexpr std::string_view Tile = R"(<svg viewBox="0 0 128 128"><use part="missing" label="{label}"/></svg>)";
        recipes_.push_back({path + ".png", svg_expander_.Expand(Tile, label), SvgToPng});
      }
    }
    WriteFile(folder / "missing.txt", list);
    if (!missing_paths.empty())
      std::fprintf(stderr, "%zu pictures and sounds are missing. made/missing.txt lists them.\n", missing_paths.size());
  }

  // Adds the table with which the game finds templates by file name. Leaves out names that several templates share.
  void AddTemplateNames() {
    auto& names = template_names_;
    for (const std::string& path : template_paths_) {
      const std::string name = path.substr(path.rfind('/') + 1);
      if (std::string* other_path = names.Find(name))
        other_path->clear();  // marks a name that several templates share
      else
        names.emplace_back(name, path);
    }
    std::erase_if(names, [](const auto& entry) { return entry.second.empty(); });
    packer_.Add("PREFAB_CONST_DATA.json", engine::ToJson(names, true), Packer::Root::Table);
  }

  const std::filesystem::path folder_;
  Lists lists_;
  SvgExpander svg_expander_;
  Packer packer_;
  std::vector<Recipe> recipes_;                    // for pictures and sounds
  std::map<std::string, std::string> tables_;      // the rows as JSON, by the name of the table
  std::vector<std::string> template_paths_;        // without extension
  engine::StringMap<std::string> template_names_;  // the path of each template, by its file name
  std::set<std::string> used_paths_;               // pictures and sounds that JSON files use, without extension
};

}  // namespace
}  // namespace content

int main(int count, char** arguments) {
  if (count != 3) {
    std::fputs("usage: pack CONTENT OUT\n", stderr);
    return 2;
  }
  try {
    content::Content content(arguments[1]);
    content.Pack(arguments[2]);
    const std::vector<std::string> faults = content.LoadAndCheckTables();
    for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
    return faults.empty() ? 0 : 1;
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "%s\n", fault.what());
    return 1;
  }
}
