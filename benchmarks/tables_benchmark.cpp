// Measures how long it takes to load all tables, and how much of this time is spent on decrypting and parsing their
// texts.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "app/veltrane_app.h"
#include "core/resource_manager.h"
#include "engine/engine.h"
#include "tables/any_table.h"

// Makes malloc keep freed memory. Otherwise, returning the memory to the system and requesting it again could take most
// of the measured time.
static void KeepFreedMemory() {
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  mallopt(M_MMAP_MAX, 0);
}

// Returns the names of all tables whose file exists.
static List<std::string> TableNames() {
  List<std::string> names;
  for (const AnyTable& table : AnyTable::All())
    if (ResourceManager::Instance().LoadAsset(std::string(table.name), engine::AssetKind::Text))
      names.emplace_back(table.name);
  return names;
}

static void DecryptAndParseTables(benchmark::State& state) {
  KeepFreedMemory();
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
  KeepFreedMemory();
  const List<std::string> names = TableNames();
  for (auto _ : state) {
    state.PauseTiming();
    for (const std::string& name : names) AnyTable::Named(name).clear();  // another benchmark may have loaded them
    state.ResumeTiming();
    for (const std::string& name : names) AnyTable::Named(name).load(VeltraneApp::LoadTable(name));
  }
}
BENCHMARK(LoadTables)->Unit(benchmark::kMillisecond);
