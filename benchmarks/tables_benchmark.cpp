// What loading the packed tables costs beyond decrypting and parsing their texts.
#include <benchmark/benchmark.h>

#include "core/resource_manager.h"
#include "core/veltrane_app.h"
#include "engine/engine.h"
#include "tables/any_table.h"

static List<std::string> TableNames() {
  List<std::string> names;
  for (const AnyTable& table : AnyTable::All())
    if (ResourceManager::Instance().LoadAsset(std::string(table.name), engine::AssetKind::Text))
      names.emplace_back(table.name);
  return names;
}

static void DecryptAndParseTables(benchmark::State& state) {
  const List<std::string> names = TableNames();
  size_t bytes = 0;
  for (auto _ : state)
    for (const std::string& name : names) {
      const std::string text = VeltraneApp::LoadTable(name);
      engine::ReadJson(text, [&](engine::Description& rows) { benchmark::DoNotOptimize(rows); });
      bytes += text.size();
    }
  state.SetBytesProcessed(static_cast<std::int64_t>(bytes));
}
BENCHMARK(DecryptAndParseTables)->Unit(benchmark::kMillisecond);

static void LoadTables(benchmark::State& state) {
  const List<std::string> names = TableNames();
  for (auto _ : state)
    for (const std::string& name : names) {
      const AnyTable& table = AnyTable::Named(name);
      table.clear();
      table.load(VeltraneApp::LoadTable(name));
    }
}
BENCHMARK(LoadTables)->Unit(benchmark::kMillisecond);
