#include "engine/device.h"

#include <unistd.h>

#include <filesystem>

#include <fmt/format.h>

#include "engine/files.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using engine::Device, engine::ReadFile;

TEST(Device, OnlySafeUrlsAreOpenedAndPassedAsOneEscapedArgument) {
  const std::string folder = Device::data_folder + "/opener", arguments_file = folder + "/given";
  // A program that writes its arguments to `arguments_file`, each followed by a |. The file only appears when it is
  // complete.
  const std::string script = fmt::format(
      "#!/bin/sh\n"
      "printf '%s|' \"$@\" >'{0}.new'\n"
      "mv '{0}.new' '{0}'\n",
      arguments_file);
  engine::ReplaceFile(folder + "/open", script);
  std::filesystem::permissions(folder + "/open", std::filesystem::perms::owner_all);
  const std::string original_opener = std::exchange(Device::opener, folder + "/open");
  const auto wait_for_arguments = [&](bool has_started) {
    if (has_started) tests::WaitUntil([&] { return std::filesystem::exists(arguments_file); }, [] { usleep(1000); });
    const std::string arguments = ReadFile(arguments_file).value_or("");
    std::filesystem::remove(arguments_file);
    return arguments;
  };
  EXPECT_EQ(wait_for_arguments(Device::OpenInBrowser("https://a.b/?q=1&r=$(touch x);`id` \"가")),
      "https://a.b/?q=1&r=$(touch%20x);%60id%60%20%22%EA%B0%80|");
  EXPECT_EQ(wait_for_arguments(Device::OpenInBrowser("HTTP://a")), "HTTP://a|");
  EXPECT_EQ(wait_for_arguments(Device::OpenMail("mailto:a@b?subject=c")), "mailto:a@b?subject=c|");
  for (const char* refused :
      {"", "http://", "file:///etc/passwd", "--help", "javascript:1", "mailto:a@b", "intent://a"})
    EXPECT_FALSE(Device::OpenInBrowser(refused)) << refused;
  EXPECT_FALSE(Device::OpenMail("http://a"));
  Device::opener = folder + "/none";
  EXPECT_FALSE(Device::OpenInBrowser("http://a"));
  Device::opener = original_opener;
}

TEST(Device, OnlyKnownCurrenciesHaveASymbol) {
  EXPECT_EQ(Device::CurrencySymbol("KRW"), "₩");
  EXPECT_EQ(Device::CurrencySymbol("AED"), "د.إ.");
  EXPECT_EQ(Device::CurrencySymbol("ZMW"), "K");
  for (const char* unknown : {"", "XXX", "krw", "KR", "$ B"}) EXPECT_EQ(Device::CurrencySymbol(unknown), "");
}

TEST(Device, TheUniqueIdStaysTheSame) {
  const std::string id = Device::UniqueId();
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(Device::UniqueId(), id);
}
