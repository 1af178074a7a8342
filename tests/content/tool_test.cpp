// Tests of the content tool, with small inputs instead of the files in content/.
#include <csignal>
#include <cstring>

#include <gmock/gmock.h>
#include <sys/resource.h>

#include "backend/program.h"
#include "content/tool/buffs_and_actions.h"
#include "content/tool/files.h"
#include "content/tool/json_files.h"
#include "content/tool/make_assets.h"
#include "content/tool/packer.h"
#include "content/tool/rows.h"
#include "content/tool/sounds.h"
#include "content/tool/svg_expander.h"
#include "core/patch_header.h"
#include "engine/audio.h"
#include "tables/battle_tables.h"
#include "tests/content.h"
#include "tests/support.h"

using content::Lists, content::Packer, content::SvgExpander, content::Synthesize, content::Values;
using engine::AssetKind, engine::Bundle, engine::BundleManifest;

struct SvgExpanderTest : testing::Test {
  SvgExpander expander;
  SvgExpanderTest() {
    expander.ReadPalette("ink #000000\nfox #ff8040\n");
    // ReadParts ignores text outside the parts, such as the first sentence.
    expander.ReadParts(R"svg(An ear.
        <part name="ear" fur="fox" size="9"><circle r="{size}" fill="${fur}"/></part>
        <part name="ears"><use part="ear" transform="scale(2)"/><use part="ear" size="3" fur="ink"/></part>
        <part name="endless"><use part="endless"/></part>)svg");
  }
  // Expands a picture with this content, and returns the expanded content.
  std::string Expand(const std::string& content, const Values& values = {}) {
    const std::string svg = expander.Expand("<svg viewBox=\"0 0 9 9\">" + content + "</svg>", values);
    const size_t begin = svg.find('>') + 1;
    return svg.substr(begin, svg.rfind("</svg>") - begin);
  }
};

TEST_F(SvgExpanderTest, PartsAndColoursBecomePlainSvg) {
  EXPECT_EQ(Expand(R"(<use part="ears" opacity=".5"/>)"),
      R"svg(<g opacity=".5"><g transform="scale(2)"><circle r="9" fill="#ff8040"/></g>)svg"
      R"svg(<g><circle r="3" fill="#000000"/></g></g>)svg");
  EXPECT_EQ(Expand(R"(<path fill="${tone}"/>)", {{"tone", "ink"}}), R"(<path fill="#000000"/>)");
  EXPECT_NE(Expand(R"(<path fill="$fox-dark-light"/>)"), Expand(R"(<path fill="$fox-dark"/>)"));
}

TEST_F(SvgExpanderTest, ErrorsNameTheFault) {
  const std::pair<const char*, const char*> cases[] = {
      {R"(<use part="tail"/>)", "no part tail"},
      {R"(<use part="ear" colour="fox"/>)", "ear has no value colour"},
      {R"(<path fill="$fix"/>)", "no colour fix"},
      {R"(<path fill="$fox-drak"/>)", "no shade drak"},
      {R"(<path fill="{tone}"/>)", "{tone} has no value"},
      {R"(<use part="endless"/>)", "uses itself"},
      {R"(<use part="ear" size="3">)", "must end with"},
  };
  for (const auto& [content, fault] : cases) {
    try {
      ADD_FAILURE() << content << " became " << Expand(content);
    } catch (const std::runtime_error& thrown) {
      EXPECT_NE(std::string(thrown.what()).find(fault), std::string::npos) << thrown.what();
    }
  }
}

TEST(CheckAnimations, ThrowsIfAStateHasAnUnknownAnimation) {
  const tests::TemporaryFolder folder;
  folder.Write("Figure.json", R"({"animations": {"Hop": {}}})");
  const std::string begin = R"({"children": [{"components": {"Animator": {"asset": "Motion/Figure", "states": {"GO": )";
  const auto check = [&](const std::string& state) {
    content::CheckAnimations(begin + state + R"(}, "animations": {"Own": {}}}}}]})", folder.At(""));
  };
  for (const char* good : {"{}", R"({"animation": "Hop"})", R"({"animation": "Own"})"}) EXPECT_NO_THROW(check(good));
  EXPECT_THROW(check(R"({"animation": "Hopp"})"), std::runtime_error);
}

TEST(ContentLists, APatternIsExpandedForEveryListEntry) {
  const tests::TemporaryFolder folder;
  Lists lists =
      Lists::Read(folder.Write("lists.json", R"({"tone": [{"name": "Red", "color": "berry"}, {"name": "Blue"}]})"));
  lists.Add("size", "S", {{"width", "40"}});
  lists.Add("size", "L", {{"width", "90"}});
  std::string found;
  lists.ForEachPath("Bar/{tone}{size}", [&](const std::string& path, const Values& values) {
    found += path + content::ReplacePlaceholders(" {tone.color} {size.width}; ", values);
  });
  EXPECT_EQ(found, "Bar/RedS berry 40; Bar/RedL berry 90; Bar/BlueS {tone.color} 40; Bar/BlueL {tone.color} 90; ");
  EXPECT_THROW(lists.ForEachPath("{other}", [](const std::string&, const Values&) {}), std::runtime_error);
}

// content/tool/sounds.h explains the notation.
TEST(Sounds, NotesAreSynthesized) {
  const content::Samples tone = Synthesize("60 loop flute A4*2")[0];
  EXPECT_EQ(tone.size(), 2 * content::Track::Rate);
  int periods = 0;
  for (size_t i = 16000; i < 48000; ++i)  // one second in the middle of the tone
    periods += tone[i - 1] < 0 && tone[i] >= 0;
  EXPECT_NEAR(periods, 440, 2);
  const std::pair<const char*, const char*> equal_lines[] = {
      // A group that is repeated equals the same notes written out.
      {"60 loop wood (C5 -)x2 | bass C2*4", "60 loop wood C5 - C5 - | bass C2*4"},
      // r and f are the root and the fifth of the current chord.
      {"60 loop chords Am*2 G7 Eb | bass (r2 f2)x2", "60 loop chords C*4 | bass A2 E2 G2 Bb2"},
      // a and d are its lowest and its fourth note.
      {"60 loop chords Am G7 | harp (a4/2 d4/2)x2", "60 loop chords C*2 | harp C4/2 C5/2 D4/2 B4/2"},
      // 5 is the loudness if none is given.
      {"60 loop wood 5 C5 7 C5 | 7 wood - C5", "60 loop wood C5 7 C5 | 7 wood - C5"}};
  for (const auto& [line, other_line] : equal_lines) EXPECT_EQ(Synthesize(line), Synthesize(other_line)) << line;
  EXPECT_NE(Synthesize("60 loop swing wood C5/2 C5/2"), Synthesize("60 loop wood C5/2 C5/2"));
}

TEST(Sounds, FaultyLinesAreRefused) {
  for (const char* faulty_line : {"", "bell C5", "60 tuba C5", "60 bell H5", "60 bell C", "60 bell (C5", "60 bell C5x0",
           "60 loop bell C5 | bass C2*2", "60 bell a4", "60 chords Cx | bell a4"})
    EXPECT_THROW(Synthesize(faulty_line), std::exception) << faulty_line;
  for (const char* faulty_line : {"60 bell C5/", "60 bell (C5)x"})
    EXPECT_THAT([&] { Synthesize(faulty_line); },
        testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("there must be a number after")));
}

TEST(Sounds, EncodingKeepsTheExactLengthOfMusic) {
  const tests::BuiltInAssets content({{"music.ogg", content::NotesToOgg("60 loop flute A4*2")}});
  const tests::Scene scene(R"({"name": "any", "components": {"AudioSource": {"clip": "music", "loop": true}}})");
  auto& source = *scene->Get<engine::AudioSource>();
  engine::Audio::Prepare(source.clip);
  source.Play();
  EXPECT_NEAR(engine::Audio::Playing().back().ends - engine::Clock::real, 2, 0.0001);
}

TEST(WriteFile, ThrowsAndKeepsTheOldFileIfTheDiskIsFull) {
  const tests::TemporaryFolder folder;
  const std::string file = folder.Write("any", "old");
  // With a size limit of 0 bytes for all files, writing fails as on a full disk.
  rlimit previous_limit;
  ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &previous_limit), 0);
  const auto previous_handler = std::signal(SIGXFSZ, SIG_IGN);
  const rlimit no_growth{0, previous_limit.rlim_max};
  setrlimit(RLIMIT_FSIZE, &no_growth);
  bool has_thrown = false;
  try {
    content::WriteFile(file, "new");
  } catch (const std::runtime_error&) {
    has_thrown = true;
  }
  // If the test's output goes to a file, the size limit also applies to this file. So the limit must be removed before
  // the first EXPECT.
  setrlimit(RLIMIT_FSIZE, &previous_limit);
  std::signal(SIGXFSZ, previous_handler);
  EXPECT_TRUE(has_thrown);
  EXPECT_EQ(content::ReadFile(file), "old");
  const auto files = std::filesystem::directory_iterator(std::filesystem::path(file).parent_path());
  EXPECT_EQ(std::distance(begin(files), end(files)), 1) << "there must be no temporary file left";
}

TEST(MakeAssets, AfterAFailedRunNoWrongAssetIsReused) {
  const tests::TemporaryFolder folder;
  const auto make = [&](const std::string& sound, const std::string& picture) {
    const auto make_asset = [](const std::string& source) {
      return source == "mistake" ? throw std::runtime_error(source) : "made from " + source;
    };
    return content::MakeAssets({{"sound", sound, make_asset}, {"picture", picture, make_asset}}, folder.At(""));
  };
  make("old notes", "old shapes");
  EXPECT_THROW(make("new notes", "mistake"), std::runtime_error);
  EXPECT_EQ(make("old notes", "old shapes").front().bytes, "made from old notes");
}

struct BuffsAndActionsTest : testing::Test {
  const tests::TemporaryFolder folder;
  const content::Growth growth;
  content::BuffsAndActions Read(const std::string& buffs, const std::string& actions) {
    folder.Write("buffs.json", buffs);
    folder.Write("actions.json", actions);
    folder.Write("BUFF_EFFECT_PREFAB.json", "[]");
    return {folder.At(""), growth};
  }
};

TEST_F(BuffsAndActionsTest, EntriesWhoseRowsWouldShareIdsAreRefused) {
  const auto two_entries = [](const std::string& second_id) {
    return R"([{"id": 200, "name": "Burn"}, {"name": "Chill", "id": )" + second_id + "}]";
  };
  const auto names_both = testing::ThrowsMessage<std::runtime_error>(
      testing::AllOf(testing::HasSubstr("Burn"), testing::HasSubstr("Chill")));
  // Each entry uses 50 ids, beginning with its own.
  for (const char* id : {"151", "200", "249"}) {
    EXPECT_THAT([&] { Read(two_entries(id), "[]"); }, names_both) << id;
    EXPECT_THAT([&] { Read("[]", two_entries(id)); }, names_both) << id;
  }
  EXPECT_NO_THROW(Read(two_entries("150"), two_entries("250")));
}

TEST_F(BuffsAndActionsTest, ABuffCanRenewItselfWhenItEnds) {
  content::BuffsAndActions made = Read(R"([{"id": 100, "name": "Tide", "end_actions": ["Return"]}])",
      R"([{"id": 300, "name": "Return", "buff": "Tide"}])");
  EXPECT_EQ(made.AddBuff("Tide", 2), 100);
  EXPECT_EQ(made.BuffRows()[0].ExpiredActionList, List<int>{300});
  EXPECT_EQ(made.ActionRows()[0].ActionID, 100);
}

TEST(AddStages, ReadsTheGradeAndTheNumberOfMonsters) {
  const tests::TemporaryFolder folder;
  folder.Write("monsters.json", R"([{"id": 7, "name": "PaperWisp"}])");
  folder.Write("round_rules.json", "{}");
  for (const char* file : {"buffs.json", "challengers.json", "coops.json"}) folder.Write(file, "[]");
  const auto make_round = [&](const std::string& monsters) {
    folder.Write("mazes.json", R"([{"boss": "PaperWisp", "stages": [{"rounds": [")" + monsters + R"("]}]}])");
    content::Rows rows;
    content::AddStages(folder.At(""), rows);
    return engine::FromJson<List<TBL::BATTLEROUNDDATA>>(rows.TableAsJson("BATTLEROUNDDATA"))[0];
  };
  const TBL::BATTLEROUNDDATA round = make_round("PaperWisp^2*12 PaperWisp");
  EXPECT_EQ(round.Monster_ID, List<int>(13, 7));
  EXPECT_EQ(round.Grade, (List<int>{2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2, 1}));
  for (const char* faulty : {"PaperWisp*", "PaperWisp*0", "PaperWisp^*2"})
    EXPECT_THROW(make_round(faulty), std::runtime_error) << faulty;
}

TEST(ContentErrors, NameTheFileAndTheEntry) {
  struct File {
    const char *name, *text;
  };
  constexpr File valid_files[] = {{"monsters.json", R"([{"id": 7, "name": "PaperWisp"}])"}, {"buffs.json", "[]"},
      {"mazes.json", "[]"}, {"coops.json", "[]"}, {"challengers.json", "[]"}, {"round_rules.json", "{}"},
      {"classes.json", "[{}]"}, {"packs.json", "[]"}, {"growth.json", "{}"},
      {"upgrades.json", R"({"player": {"extra_point_every": 5}})"}, {"masteries.json", "{}"},
      {"season_pass.json", "{}"},
      {"seasons.json", R"({"first_season": ["2026-01-01", "2026-03-31"], "months": 3, "design_count": 1})"}};
  const auto make_rows = [&](const File& changed_file) {
    const tests::TemporaryFolder folder;
    for (const File& file : valid_files) folder.Write(file.name, file.text);
    folder.Write(changed_file.name, changed_file.text);
    content::Rows rows;
    rows.AddJson("CARDDATA", "[]");
    rows.AddJson("SHOPDATA", "[]");
    content::AddStages(folder.At(""), rows);
    content::AddProgress(folder.At(""), rows);
  };
  EXPECT_NO_THROW(make_rows(valid_files[0]));
  const struct {
    File file;
    const char* fault;
  } cases[] = {
      {{"mazes.json", R"([{"name": "Fen", "boss": "Rex", "stages": [{}]}])"},
          "Fen: there is no monster or buff \"Rex\""},
      {{"coops.json", R"([{"waves": [["PaperWisp"]]}])"}, "entry 1: a list has too few entries"},
      {{"challengers.json", R"([{"name": "Otis", "mode": 1, "reward": [1, 5]}])"},
          "Otis: there is no monster or buff \"\""},
      {{"round_rules.json", R"({"rounds": 1})"}, "hard_every must be at least 1"},
      {{"classes.json", R"([{}, {"rewards": [[1]]}])"}, "entry 2: a list has too few entries"},
      {{"packs.json", R"([{"name": "Trunk", "guaranteed": [1, 0, 0, 0], "chance": [8.6, 12.5, 1.4, 0.1]}])"},
          "Trunk: the chances must add up to 100"},
      {{"upgrades.json", "{}"}, "extra_point_every must be at least 1"},
      {{"season_pass.json", R"({"tiers": [{"free": [1, 5], "pass": [1]}]})"}, "entry 1: a list has too few entries"},
      {{"seasons.json", R"({"first_season": ["2026-01-01", "2026-03-31"], "months": 3})"},
          "the last day of the first season must be a date, and months and design_count at least 1"},
      {{"seasons.json",
           R"({"first_season": ["2026-01-01", "2026-03-31"], "months": 3, "design_count": 1, "last_year": 2026,
          "Korean": "{name}"})"},
          "argument not found"},
  };
  for (const auto& [file, fault] : cases)
    EXPECT_THAT([&] { make_rows(file); },
        testing::ThrowsMessage<std::runtime_error>(testing::EndsWith(std::string(file.name) + ": " + fault)));
}

TEST(ReadTables, ThrowsIfARowLacksAColumn) {
  const tests::TemporaryFolder folder;
  folder.Write("SHOPDATA.json", R"([{"ShopID": 1, "MoneyCount": 50}, {"ShopID": 2}])");
  EXPECT_THAT([&] { content::ReadTables(folder.At("")); },
      testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(R"(there is no "MoneyCount" in {"ShopID":2})")));
}

TEST(ContentTool, ReportsASyntaxErrorInAnAnimationFile) {
  const tests::TemporaryFolder folder;
  for (const char* file : {"lists.json", "widgets.json"}) folder.Write(file, "{}");
  for (const char* file : {"palette.txt", "parts/none", "templates/none", "scenes/none"}) folder.Write(file, "");
  folder.Write("animations/Emoticon.json", R"({"animations" {}})");
  const std::string command =
      backend::BesideProgram("pack").string() + " " + folder.At("") + " " + folder.At("out") + " 2>&1";
  FILE* const output = popen(command.c_str(), "r");
  ASSERT_TRUE(output);
  char text[1000] = "";
  std::fread(text, 1, sizeof text - 1, output);
  EXPECT_NE(pclose(output), 0);
  EXPECT_THAT(text, testing::ContainsRegex("Emoticon.json: .*parse error at line 1"));
}

TEST(Packer, WritesTheBuiltInAssetsAndTheBundles) {
  const tests::TemporaryFolder out;
  Packer packer;
  packer.Add("Popup/Buy.template", R"({"sprite": "Picture/Coin", "sound": "Sound/Click"})");
  packer.Add("UI/Wait.template", R"({"sprite": "Picture/Clock"})");
  packer.Add("Picture/Coin.png", "coin");
  packer.Add("Picture/Clock.png", "clock");
  packer.Add("Sound/Click.wav", "click");
  packer.Add("CARDDATA.bytes", "cards", Packer::Root::Table);
  EXPECT_THROW(packer.Add("Picture/Coin.png", "coin"), std::runtime_error);
  out.Write("patch/assets/bundles/old_ab", "from an earlier run");
  packer.WriteBuiltIn({"Assets/Bundles/UI/", "Assets/Table/"}, out.At("built_in"));
  packer.WriteBundles(out.At("patch"));

  const auto built_in = Bundle::Read(out.At("built_in"));
  EXPECT_EQ(built_in->paths(), (List<std::string_view>{"CARDDATA.bytes", "Picture/Clock.png", "UI/Wait.template"}));
  EXPECT_FALSE(std::filesystem::exists(out.At("patch/assets/bundles/old_ab")));

  std::ifstream file(out.At("patch/patch_header.json"));
  const auto header = engine::FromJson<PatchHeader>(std::string(std::istreambuf_iterator<char>(file), {}));
  for (const Patch& patch : header.patch_list) {
    const std::string path = out.At("patch/" + patch.bundle_name);
    EXPECT_EQ(static_cast<std::int64_t>(std::filesystem::file_size(path)), patch.file_size);
    EXPECT_EQ(Bundle::Open(path, patch.crc).name(), patch.bundle_name);
  }
  EXPECT_TRUE(header.FindPatch("assets/table/_ab"))
      << "the tables must also be in a bundle, so that they can change without a new client";
  EXPECT_FALSE(header.FindPatch("assets/bundles/ui_ab"));
  EXPECT_EQ(Bundle::Read(out.At("patch/assets/bundles/picture_ab"))->paths(),
      (List<std::string_view>{"Assets/Bundles/Picture/Clock.png", "Assets/Bundles/Picture/Coin.png"}))
      << "Clock.png must be in the bundle, too, for older clients in which it is not built in";
  const auto manifest = BundleManifest::ReadFrom(Bundle::Open(out.At("patch/" + header.patch_manifest->bundle_name)));
  EXPECT_EQ(manifest->AllDependencies("assets/bundles/popup_ab"),
      (List<std::string>{"assets/bundles/picture_ab", "assets/bundles/sound_ab"}));
  Bundle::UnloadAll();
}
