#include "core/coroutine_ex.h"
#include "core/currency_tools.h"
#include "core/device_config_manager.h"
#include "core/json_wrapper.h"
#include "core/key_value_dictionary_observable.h"
#include "core/string_util.h"
#include "core/system_def.h"
#include "tests/support.h"

struct Bundle {
  std::string name;
  int size = 7;
  List<int> parts;
};
RECORD(Bundle, name, size, parts)

TEST(JsonWrapper, OnlyADevelopmentBuildReadsFaultyJson) {
  constexpr const char* Text = R"({"other": 1, "size": "many", "name": "ui", "parts": [1, {}, 3]})";
  EXPECT_THROW(JsonWrapper::FromJson<Bundle>(Text), std::exception);
  engine::Device::development = true;
  const auto read = JsonWrapper::FromJson<Bundle>(Text);
  engine::Device::development = false;
  EXPECT_EQ(read.name, "ui");
  EXPECT_EQ(read.size, 7);
  EXPECT_EQ(read.parts, (List<int>{1, 0, 3}));
  EXPECT_EQ(JsonWrapper::ToJson(read), R"({"name":"ui","size":7,"parts":[1,0,3]})");
  EXPECT_NE(JsonWrapper::ToJson(read, JsonWrapper::Formatting::Indented).find("\n  \"size\": 7"), std::string::npos);
  EXPECT_EQ(JsonWrapper::ToJson(Shared<Bundle>()), "");
}

TEST(StringUtil, FormatsNumbersAndPaths) {
  EXPECT_EQ(StringUtil::Goods(2500), "2,500");
  EXPECT_EQ(StringUtil::Goods(0), "0");
  EXPECT_EQ(StringUtil::Append("level ", 3), "level 3");
  EXPECT_EQ(StringUtil::ChangePathDelimeter("a\\b//c"), "a/b/c");
  EXPECT_EQ(StringUtil::ChangePathDelimeter("a///b"), "a//b");  // each pair of slashes becomes one slash
}

TEST(CurrencyTools, KnowsTheSymbolsOfCurrencies) {
  std::string symbol;
  EXPECT_TRUE(CurrencyTools::TryGetCurrencySymbol("USD", symbol));
  EXPECT_EQ(symbol, "$");
  EXPECT_FALSE(CurrencyTools::TryGetCurrencySymbol("none", symbol));
}

TEST(DeviceConfigManager, GetIntReturnsTheDefaultForAMissingKeyAndSaveFirstRunAppIsRemembered) {
  auto& config = DeviceConfigManager::Instance();
  EXPECT_EQ(config.GetInt("USE_LANGUAGETYPE", -1), -1);
  EXPECT_FALSE(config.IsFirstRunApp());  // returns whether SaveFirstRunApp was called
  config.SaveFirstRunApp();
  EXPECT_TRUE(config.IsFirstRunApp());
  config.DeleteAll();  // so that the next test begins without settings
}

TEST(KeyValueDictionaryObservable, TheControllerIsNotifiedOfChanges) {
  KeyValueDictionaryObservable flags;
  ControllerObject first, second;
  std::string notified;
  first.SetNotifier({&first, [&] { notified += "first "; }});
  first.SetNotifier({&first, [&] { notified += "never "; }});  // ignored: `first` has a notifier already
  second.SetNotifier({&second, [&] { notified += "second "; }});

  flags.SetVal("flag", true, &first);
  flags.SetVal("flag", true, &first);  // no change
  EXPECT_EQ(notified, "");
  // Notifies the flag's previous controller, `first`. Then `second` becomes the flag's controller.
  flags.SetVal("flag", false, &second);
  flags.GetVal("flag").Set(true);
  EXPECT_EQ(notified, "first second ");

  second.SetNotifier(nullptr);
  second.SetNotifier({&second, [&] { notified += "another "; }});
  flags.SetVal("flag", false, nullptr);  // notifies `second`, and then removes it from the flag
  flags.SetVal("flag", true, nullptr);
  EXPECT_EQ(notified, "first second another ");
  flags.Remove("flag");
  EXPECT_FALSE(flags.GetKVD("flag"));
}

TEST(CoroutineEx, StoppingTheRoutinesOfTheOwnerCancelsCallbacks) {
  int calls = 0;
  const Ref<Component> previous_routine_owner = std::exchange(SystemDef::monoCoroutineExcute, nullptr);
  tests::Scene scene(R"({"name": "host", "components": {"Rectangle": {}}})");
  const Action<> count{&*scene, [&] { ++calls; }};
  EXPECT_FALSE(CoroutineEx::StartWaitThenCallback(0.1f, count));  // does nothing while monoCoroutineExcute is null
  SystemDef::monoCoroutineExcute = scene->Get<Rectangle>();
  CoroutineEx::StartWaitThenCallback(0.15f, count);
  CoroutineEx::StartNextUpdateCallback(count);
  tests::RunFrames(1);
  EXPECT_EQ(calls, 1);
  tests::RunFrames(1);
  EXPECT_EQ(calls, 2);
  CoroutineEx::StartNextUpdateCallback(count);
  SystemDef::monoCoroutineExcute->StopRoutines();
  tests::RunFrames(2);
  EXPECT_EQ(calls, 2);
  SystemDef::monoCoroutineExcute = previous_routine_owner;
}

TEST(SystemDef, SizesAndServerTimesAreConverted) {
  EXPECT_EQ(SystemDef::ToMbStr(1'572'864, 2), "1.5mb");
  EXPECT_EQ(SystemDef::ToMbStr(1'572'864, 0), "1mb");
  EXPECT_EQ(SystemDef::ToMbStr(524'288, 1), "0.5mb");

  // ConvertFromUnixTimestamp returns times in the time zone UTC+9.
  EXPECT_EQ(SystemDef::ConvertFromUnixTimestamp(0).ToString("yyyy-MM-dd hh:mm:ss"), "1970-01-01 09:00:00");
  const DateTime leap = SystemDef::ConvertFromUnixTimestamp(1'709'175'600.9);  // 2024-02-29 03:00 UTC
  EXPECT_EQ(leap.ToString("dd-MM-yyyy HH"), "29-02-2024 12");
  EXPECT_EQ(SystemDef::ConvertToUnixTimestamp(leap), 1'709'175'600);
}

TEST(YieldInstructionCache, IsYieldCountOverReturnsTrueAtEvery101stCall) {
  int true_count = 0;
  for (int i = 0; i < 202; ++i) true_count += YieldInstructionCache::IsYieldCountOver();
  EXPECT_EQ(true_count, 2);
}
