#include "engine/bundle.h"

#include <zlib.h>

#include <algorithm>
#include <fstream>

#include <fmt/format.h>

#include "engine/bytes.h"
#include "engine/engine.h"

RECORD(engine::BundleManifest::Entry, name, dependencies)
RECORD(engine::BundleManifest, bundles)

namespace engine {

static constexpr std::string_view Signature = "bundle 1";

namespace {

// Reads a file in steps, so that reading a large one can be spread over several frames.
class FileReader {
 public:
  FileReader(const std::string& name, std::uint32_t crc)
      : name_(name),
        expected_crc_(crc),
        in_(name, std::ios::binary | std::ios::ate),
        bytes_(std::make_shared<std::string>()) {
    if (!in_ || in_.tellg() < 0) throw std::runtime_error(fmt::format("bundle {}: can't be read", name));
    bytes_->resize(static_cast<size_t>(in_.tellg()));
    in_.seekg(0);
  }

  // Returns whether there is more to read.
  bool ReadPart(size_t max_bytes) {
    const size_t count = std::min(max_bytes, bytes_->size() - bytes_read_);
    if (!in_.read(bytes_->data() + bytes_read_, static_cast<std::streamsize>(count)))
      throw std::runtime_error(fmt::format("bundle {}: can't be read to its end", name_));
    if (expected_crc_) computed_crc_ = Bundle::Crc(std::string_view(*bytes_).substr(bytes_read_, count), computed_crc_);
    bytes_read_ += count;
    return bytes_read_ < bytes_->size();
  }
  float Progress() const {
    return bytes_->empty() ? 1 : static_cast<float>(bytes_read_) / static_cast<float>(bytes_->size());
  }

  std::unique_ptr<Bundle> MakeBundle() const {
    if (computed_crc_ != expected_crc_)
      throw std::runtime_error(
          fmt::format("bundle {}: its CRC is {:08x} instead of {:08x}", name_, computed_crc_, expected_crc_));
    return std::make_unique<Bundle>(bytes_, name_);
  }

 private:
  const std::string name_;
  const std::uint32_t expected_crc_;  // 0: the file is not checked
  std::ifstream in_;
  std::shared_ptr<std::string> bytes_;
  size_t bytes_read_ = 0;
  std::uint32_t computed_crc_ = 0;  // stays 0 if the file is not checked
};

}  // namespace

std::uint32_t Bundle::Crc(std::string_view bytes, std::uint32_t previous_crc) {
  return static_cast<std::uint32_t>(crc32_z(previous_crc, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

Bundle::Bundle(std::shared_ptr<const std::string> file_bytes, const std::string& file_name)
    : file_bytes_(std::move(file_bytes)) {
  try {
    ByteReader reader(*file_bytes_);
    if (reader.remaining().substr(0, Signature.size()) != Signature) throw std::runtime_error("is no bundle");
    reader.Take(Signature.size());
    name_ = reader.Text();
    std::vector<std::uint64_t> sizes;
    for (auto count = reader.Number<std::uint32_t>(); count > 0; --count) {
      paths_.push_back(reader.Text());
      sizes.push_back(reader.Number<std::uint64_t>());
    }
    for (size_t i = 0; i < sizes.size(); ++i) contents_.emplace(paths_[i], reader.Take(sizes[i]));
    if (!reader.remaining().empty()) throw std::runtime_error("there is data after the last asset");
  } catch (const std::exception& fault) {
    throw std::runtime_error(fmt::format("bundle {}: {}", file_name, fault.what()));
  }
}

Bundle& Bundle::AddToAll(std::unique_ptr<Bundle> opened) { return *all_.emplace_back(std::move(opened)); }

std::unique_ptr<Bundle> Bundle::Read(const std::string& file) {
  FileReader reader(file, /*crc=*/0);
  reader.ReadPart(std::string::npos);
  return reader.MakeBundle();
}

Bundle& Bundle::Open(const std::string& file, std::uint32_t crc) {
  FileReader reader(file, crc);
  reader.ReadPart(std::string::npos);
  return AddToAll(reader.MakeBundle());
}

Routine OpenInSteps(std::string file, std::uint32_t crc, Shared<BundleLoad> load) {
  constexpr size_t BytesPerFrame = 4 << 20;  // reading this much takes a few milliseconds
  try {
    FileReader reader(file, crc);
    while (reader.ReadPart(BytesPerFrame)) {
      load->progress = reader.Progress();
      co_await NextFrame{};
      if (load->done) co_return;  // UnloadAll has cancelled this load
    }
    load->bundle = &Bundle::AddToAll(reader.MakeBundle());
  } catch (const std::exception& fault) {
    LogError(fault.what());
  }
  load->progress = 1;
  load->done = true;
}

static std::vector<Shared<BundleLoad>>& loads = *new std::vector<Shared<BundleLoad>>;

Shared<BundleLoad> Bundle::OpenOverFrames(const std::string& file, std::uint32_t crc) {
  static Object& owner = *new Object;  // never destroyed, since this would stop its routines
  std::erase_if(loads, [](const Shared<BundleLoad>& load) { return load->done; });
  const Shared<BundleLoad> load = loads.emplace_back(std::make_shared<BundleLoad>());
  Routines::Start(OpenInSteps(file, crc, load), &owner);
  return load;
}

AssetRef Bundle::Load(std::string_view full_path, AssetKind kind) {
  const auto found = contents_.find(full_path);
  if (found == contents_.end()) return nullptr;
  AssetRef& asset = loaded_[found->first];
  if (!asset) {
    const auto new_asset = std::make_shared<Asset>();
    const size_t dot = full_path.rfind('.');
    new_asset->path = full_path.substr(0, dot);
    // `extension` is a std::string_view. It must refer to the bundle's own text, since `full_path` may be temporary.
    if (dot != full_path.npos) new_asset->extension = found->first.substr(dot);
    new_asset->bytes = found->second;
    new_asset->file_bytes_ = file_bytes_;
    asset = new_asset;
  }
  return asset->Is(kind) ? asset : nullptr;
}

std::string Bundle::FindScene(std::string_view scene_name) const {
  const std::string file_name = fmt::format("/{}{}", scene_name, Extensions(AssetKind::Scene)[0]);
  for (const std::string_view path : paths_)
    if (path.ends_with(file_name)) return std::string(path);
  return "";
}

void Bundle::Unload(Assets loaded_assets) {
  for (const auto& [_, asset] : loaded_) asset->unloaded_ = loaded_assets == Assets::Unload;
  NotifyAssetsChanged();
  const auto self = std::ranges::find(all_, this, &std::unique_ptr<Bundle>::get);
  if (self == all_.end()) return;
  std::unique_ptr<Bundle> removed = std::move(*self);
  all_.erase(self);
  DeleteLater(std::move(removed));
}

void Bundle::UnloadAll() {
  for (const Shared<BundleLoad>& load : std::exchange(loads, {})) load->done = true;
  while (!all_.empty()) all_.back()->Unload(Assets::Unload);
}

void Bundle::UnloadUnused() {
  std::erase_if(loaded_, [](const auto& entry) { return entry.second.use_count() == 1; });
}

std::string PackBundle(std::string_view name, const std::vector<PackedAsset>& assets) {
  ByteWriter out;
  out.bytes = Signature;
  out.Text(name);
  out.Number(static_cast<std::uint32_t>(assets.size()));
  for (const PackedAsset& asset : assets) {
    out.Text(asset.path);
    out.Number(std::uint64_t{asset.bytes.size()});
  }
  for (const PackedAsset& asset : assets) out.bytes += asset.bytes;
  return std::move(out.bytes);
}

Shared<BundleManifest> BundleManifest::ReadFrom(Bundle& bundle) {
  const AssetRef stored = bundle.Load(AssetPath, AssetKind::Data);
  return stored ? std::make_shared<BundleManifest>(FromJson<BundleManifest>(stored->bytes)) : nullptr;
}

List<std::string> BundleManifest::AllDependencies(std::string_view name) const {
  std::vector<std::string_view> names{name};
  for (size_t i = 0; i < names.size(); ++i)  // `names` grows during the loop
    for (const Entry& entry : bundles)
      if (entry.name == names[i])
        for (const std::string& needed : entry.dependencies)
          if (!std::ranges::count(names, needed)) names.push_back(needed);
  List<std::string> all;
  for (const Entry& entry : bundles)
    if (entry.name != name && std::ranges::count(names, entry.name)) all.push_back(entry.name);
  return all;
}

}  // namespace engine
