#include "app/veltrane_app.h"
#include "core/useable_language_manager.h"
#include "engine/device.h"
#include "engine/preferences.h"
#include "tests/content.h"
#include "tests/support.h"

using engine::Device, engine::Preferences, NetworkVeltrane::UseableLanguageManager;

struct LanguageTest : testing::Test {
  // Values of SystemLanguage.
  static constexpr int Korean = 23, Japanese = 22, English = 10, Unknown = 42, ChineseSimplified = 40;

  LanguageTest() { Preferences::Delete("USE_LANGUAGETYPE"); }
  ~LanguageTest() override {
    Device::language = Korean;
    Preferences::Delete("USE_LANGUAGETYPE");
    UseableLanguageManager::Reset();
    VeltraneApp::Reset();
    tests::RunFrames(1);
  }
  // Simulates a start of the game on a device that is set to `device_language`. Returns the language of the game.
  SystemLanguage Start(int device_language) {
    Device::language = device_language;
    VeltraneApp::Instance().InitializeLanguageInfo();
    return VeltraneApp::Instance().UseLanguageType;
  }
  static int Stored() { return Preferences::GetInt("USE_LANGUAGETYPE", -1); }

  // Makes Korean and Japanese the languages that the game supports.
  tests::BuiltInAssets content{{{"Manager/NetworkVeltrane.UseableLanguageManager.template",
      R"({"name": "Languages", "components": {"NetworkVeltrane::UseableLanguageManager":
                              {"UseableLanguageObject": {"LanguageList": [{"LanguageType": 23, "LanguageName": "한국어"},
                                                                         {"LanguageType": 22, "LanguageName": "日本語"}]}}}})"}}};
};

TEST_F(LanguageTest, TheFirstRunUsesTheDevicesLanguageIfItIsSupported) {
  const struct {
    int device_language, expected;
    const char* table;
  } cases[] = {{Japanese, Japanese, "STRINGTABLEDATA_JAPANESE"}, {English, Korean, "STRINGTABLEDATA"},
      {Unknown, Korean, "STRINGTABLEDATA"}};
  for (const auto& [device_language, expected, table] : cases) {
    Preferences::Delete("USE_LANGUAGETYPE");
    EXPECT_EQ(static_cast<int>(Start(device_language)), expected);
    EXPECT_EQ(Stored(), expected);
    EXPECT_EQ(VeltraneApp::Instance().GetStringTableFileName(), table);
  }
}

TEST_F(LanguageTest, ALaterRunUsesTheStoredLanguageIfItIsSupported) {
  VeltraneApp& app = VeltraneApp::Instance();
  Start(Korean);
  Preferences::Delete("USE_LANGUAGETYPE");
  app.SetUseLanguageType(SystemLanguage::Korean);
  EXPECT_EQ(Stored(), -1);  // SetUseLanguageType stores nothing if the language doesn't change
  app.SetUseLanguageType(SystemLanguage::Japanese);
  EXPECT_EQ(Start(Korean), SystemLanguage::Japanese);

  Preferences::SetInt("USE_LANGUAGETYPE", ChineseSimplified);  // a language that the game does not support
  EXPECT_EQ(Start(Japanese), SystemLanguage::Korean);
  EXPECT_EQ(Stored(), ChineseSimplified);
}

TEST_F(LanguageTest, TheTableIsNamedAfterTheLanguage) {
  VeltraneApp::Instance().UseLanguageType = SystemLanguage::ChineseSimplified;
  EXPECT_EQ(VeltraneApp::Instance().GetStringTableFileName(), "STRINGTABLEDATA_CHINESESIMPLIFIED");
}

TEST_F(LanguageTest, TheLanguagesComeFromATemplateAndWithoutItTheGameIsInKorean) {
  auto& languages = UseableLanguageManager::Instance();
  EXPECT_EQ(languages.GetUseableLanguageList()->size(), 2u);
  EXPECT_EQ(languages.GetLanguageName(SystemLanguage::Japanese), "日本語");
  EXPECT_EQ(languages.GetLanguageName(SystemLanguage::English), "");

  UseableLanguageManager::Reset();
  const tests::BuiltInAssets nothing({});
  EXPECT_FALSE(UseableLanguageManager::Instance().IsEnable());
  EXPECT_EQ(UseableLanguageManager::Instance().GetUseableLanguageList(), nullptr);
  EXPECT_EQ(Start(Japanese), SystemLanguage::Korean);
}
