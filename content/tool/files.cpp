#include "content/tool/files.h"

#include <algorithm>
#include <atomic>
#include <fstream>

#include <fmt/format.h>
#include <openssl/evp.h>

namespace content {

std::string ReadFile(const std::filesystem::path& path) {
  std::ifstream in(path, std::ios::binary | std::ios::ate);
  if (!in) throw std::runtime_error(path.string() + " can't be read");
  std::string bytes(static_cast<size_t>(in.tellg()), '\0');
  in.seekg(0);
  in.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  return bytes;
}

void WriteFile(const std::filesystem::path& path, std::string_view bytes) {
  if (std::filesystem::exists(path) && ReadFile(path) == bytes) return;
  std::filesystem::create_directories(path.parent_path());
  // Two threads may write the same file at once, so each call has a temporary file of its own.
  static std::atomic<int> temporary_count = 0;
  const std::filesystem::path temporary = fmt::format("{}.new{}", path.string(), ++temporary_count);
  std::ofstream file(temporary, std::ios::binary);
  file << bytes;
  file.close();  // writes the rest of the bytes, which fails if the disk is full
  if (!file) {
    std::error_code ignored;
    std::filesystem::remove(temporary, ignored);
    throw std::runtime_error(path.string() + " can't be written");
  }
  std::filesystem::rename(temporary, path);
}

std::vector<std::string> FindRelativePaths(const std::filesystem::path& folder, std::string_view extension) {
  std::vector<std::string> paths;
  if (!std::filesystem::exists(folder)) return paths;
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
    if (file.is_regular_file() && file.path().extension() == extension)
      paths.push_back(std::filesystem::relative(file.path(), folder).replace_extension().string());
  std::ranges::sort(paths);
  return paths;
}

std::string Hash(std::string_view bytes) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  EVP_Digest(bytes.data(), bytes.size(), digest, nullptr, EVP_sha256(), nullptr);
  std::string digits;
  for (int i = 0; i < 16; ++i) digits += fmt::format("{:02x}", digest[i]);
  return digits;
}

}  // namespace content
