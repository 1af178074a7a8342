// "pack CONTENT OUT" packs the content. It writes the assets that are built into the client to OUT/built_in, the files
// of the patch server to OUT/patch, and the pictures and sounds that it made to OUT/made. Then it reports all faults in
// the data tables.
#include <algorithm>
#include <cstdio>
#include <set>
#include <sstream>

#include <fmt/format.h>

#include "content/tool/arrangement.h"
#include "content/tool/described.h"
#include "content/tool/files.h"
#include "content/tool/packer.h"
#include "content/tool/rows.h"
#include "content/tool/sketches.h"
#include "content/tool/sounds.h"
#include "content/tool/tables.h"
#include "content/tool/workshop.h"
#include "engine/picture_file.h"
#include "table_key.h"
#include "tables/any_table.h"
#include "tables/card_tables.h"
#include "tables/cipher.h"

namespace content {
namespace {

std::string PreparePicture(const std::string& png) { return engine::PictureFile(png).Prepare(); }

class Content {
 public:
  explicit Content(const std::filesystem::path& folder) : folder_(folder), lists_(Lists::Read(folder / "lists.json")) {
    sketches_.ReadPalette(ReadFile(folder / "palette.txt"));
    EachFile("parts", ".svg", [&](const std::string&, const std::string& text) { sketches_.ReadParts(text); });
    for (const auto& [part, values] : sketches_.Parts())
      if (const size_t slash = part.find('/'); slash != part.npos)
        lists_.Add(part.substr(0, slash), part.substr(slash + 1), values);
  }

  void Pack(const std::filesystem::path& out) {
    tables_ = ReadTables(folder_ / "tables");
    const Arrangement arrangement(
        ReadText(folder_ / "widgets.json"), [this](std::string_view color) { return sketches_.Paint(color); });
    AddTexts("templates", ".template", "", &arrangement);
    AddTexts("scenes", ".scene", "Scene/", &arrangement);
    AddTexts("animations", ".asset", "Motion/");
    AddTexts("files", ".json");
    AddTables();
    AddPictures();
    AddSounds();
    AddPlaceholders(out / "made");
    std::vector<Recipe> pictures;
    for (engine::PackedAsset& made : Make(recipes_, out / "made"))
      if (made.path.ends_with(".png"))
        pictures.push_back({made.path, std::move(made.bytes), PreparePicture});
      else
        packer_.Add(made.path, std::move(made.bytes));
    for (engine::PackedAsset& made : Make(pictures, out / "prepared")) packer_.Add(made.path, std::move(made.bytes));
    AddTemplateNames();

    std::vector<std::string> built_in;
    std::istringstream lines(ReadFile(folder_ / "built_in.txt"));
    for (std::string line; lines >> line;) built_in.push_back(line);
    packer_.WriteBuiltIn(built_in, out / "built_in");
    packer_.WriteBundles(out / "patch");
  }

  std::vector<std::string> Check() {
    for (const auto& [name, json] : tables_) try {
        if (!name.starts_with("STRINGTABLEDATA_")) AnyTable::Named(name).load(json);
      } catch (const std::exception& fault) {
        throw std::runtime_error(name + " " + fault.what());
      }
    return CheckTables([&](const std::string& name, engine::AssetKind kind) {
      return packer_.Has(kind == engine::AssetKind::Scene ? "Scene/" + name : name) ||
             (kind == engine::AssetKind::Template && template_names_.Find(name));
    });
  }

 private:
  // Calls back with the name and the text of each file below the folder. Adds the file's name to exceptions.
  void EachFile(const std::string& folder, const std::string& extension,
      engine::Callback<const std::string&, const std::string&> call) const {
    for (const std::string& name : FilesBelow(folder_ / folder, extension)) {
      const std::string file = (folder_ / folder / name).string() + extension;
      try {
        call(name, ReadFile(file));
      } catch (const std::exception& fault) {
        throw std::runtime_error(fmt::format("{}: {}", file, fault.what()));
      }
    }
  }

  void AddTexts(const std::string& folder, const std::string& extension, const std::string& asset_folder = "",
      const Arrangement* arrangement = nullptr) {
    EachFile(folder, ".json", [&](const std::string& file, const std::string& text) {
      lists_.Each(file, [&](const std::string& name, const Values& values) {
        std::string filled = values.empty() ? text : Fill(text, values);
        // What is left, such as "{rating.color}", is a member that the list's entry lacks.
        for (const auto& [value, _] : values)
          if (const size_t begin = filled.find("{" + value + "."); begin != filled.npos)
            throw std::runtime_error(
                fmt::format("{} has no {}", name, filled.substr(begin, filled.find('}', begin) + 1 - begin)));
        if (arrangement) {
          filled = arrangement->Expand(filled);
          CheckAnimations(filled, folder_ / "animations");
        }
        CollectNamedAssets(filled);
        packer_.Add(asset_folder + name + extension, filled);
        if (extension == ".template") template_paths_.push_back(name);
      });
    });
  }

  void AddTables() {
    for (const auto& [name, json] : tables_) {
      CollectNamedAssets(json);
      packer_.Add(name + ".bytes", TableCipher::Encrypt(json, TableKey), Packer::Root::Table);
    }
    for (const auto& card : engine::FromJson<List<TBL::CARDDATA>>(tables_.at("CARDDATA")))
      if (!card.VideoPath.empty()) packer_.AddFilm(card.VideoPath + ".mp4");
  }

  void AddPictures() {
    EachFile("pictures", ".svg", [&](const std::string& file, const std::string& sketch) {
      lists_.Each(file, [&](const std::string& name, const Values& values) {
        recipes_.push_back({"Picture/" + name + ".png", sketches_.Draw(sketch, values), ToPng});
      });
    });
    for (const auto& [name, source] :
        engine::FromJson<engine::StringMap<std::string>>(ReadText(folder_ / "names.json"))) {
      const auto picture = std::ranges::find(recipes_, "Picture/" + source + ".png", &Recipe::path);
      if (picture == recipes_.end()) throw std::runtime_error("names.json: there is no picture " + source);
      recipes_.push_back({name + ".png", picture->text, ToPng});
    }
  }

  void AddSounds() {
    EachFile("sounds", ".txt", [&](const std::string&, const std::string& text) {
      std::istringstream lines(text);
      for (std::string line; std::getline(lines, line);) {
        while (lines.peek() == ' ') {  // indented lines continue the sound
          std::string more;
          std::getline(lines, more);
          line += more;
        }
        const size_t colon = line.find(':');
        if (colon == line.npos || line.find(' ') < colon) continue;  // a comment
        recipes_.push_back({"Sound/" + line.substr(0, colon) + ".ogg", line.substr(colon + 1), ToOgg});
      }
    });
  }

  // Adds the pictures and sounds that a JSON text names to `named_assets_`.
  void CollectNamedAssets(std::string_view json) {
    for (const std::string_view begin : {"\"Picture/", "\"Sound/"})
      for (size_t at = json.find(begin); at != json.npos; at = json.find(begin, at)) {
        const size_t end = json.find('"', ++at);
        named_assets_.emplace(json.substr(at, end - at));
      }
  }

  // Makes a labelled tile or a short tone for each picture or sound that is named but has no source.
  void AddPlaceholders(const std::filesystem::path& made) {
    for (const Recipe& recipe : recipes_) named_assets_.erase(recipe.path.substr(0, recipe.path.rfind('.')));
    std::string missing;
    for (const std::string& path : named_assets_) {
      missing += path + "\n";
      if (path.starts_with("Sound/")) {
        recipes_.push_back({path + ".ogg", "300 wood C6", ToOgg});
      } else {
        const Values label{{"label", path.substr(path.rfind('/') + 1)}};
        constexpr std::string_view Tile = R"(<svg viewBox="0 0 128 128"><use part="missing" label="{label}"/></svg>)";
        recipes_.push_back({path + ".png", sketches_.Draw(Tile, label), ToPng});
      }
    }
    WriteFile(made / "missing.txt", missing);
    if (!missing.empty())
      std::fprintf(stderr, "%zu pictures and sounds are missing: see made/missing.txt\n", named_assets_.size());
  }

  // The game asks for templates by file name. Names that several templates share are left out.
  void AddTemplateNames() {
    auto& names = template_names_;
    for (const std::string& path : template_paths_) {
      const std::string name = path.substr(path.rfind('/') + 1);
      if (std::string* taken = names.Find(name))
        taken->clear();
      else
        names.emplace_back(name, path);
    }
    std::erase_if(names, [](const auto& entry) { return entry.second.empty(); });
    packer_.Add("PREFAB_CONST_DATA.json", engine::ToJson(names, true), Packer::Root::Table);
  }

  const std::filesystem::path folder_;
  Lists lists_;
  Sketches sketches_;
  Packer packer_;
  std::vector<Recipe> recipes_;
  std::map<std::string, std::string> tables_;  // as JSON
  std::vector<std::string> template_paths_;
  engine::StringMap<std::string> template_names_;
  std::set<std::string> named_assets_;  // pictures and sounds, without extension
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
    const std::vector<std::string> faults = content.Check();
    for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
    return faults.empty() ? 0 : 1;
  } catch (const std::exception& fault) {
    std::fprintf(stderr, "%s\n", fault.what());
    return 1;
  }
}
