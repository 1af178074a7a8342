#include "engine/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <system_error>

#include "engine/engine.h"

namespace engine {
namespace {

class Descriptor {
 public:
  Descriptor(const std::string& path, int flags)
      : path_(path), number_(::open(path_.c_str(), flags | O_CLOEXEC, 0600)), error_(number_ < 0 ? errno : 0) {}
  ~Descriptor() {
    if (number_ >= 0) ::close(number_);
  }
  Descriptor(const Descriptor&) = delete;

  int error() const { return error_; }
  int number() const { return error_ ? Fail(error_) : number_; }
  ssize_t Check(ssize_t result) const { return result < 0 ? Fail(errno) : result; }
  void Sync() const { Check(::fsync(number())); }

 private:
  [[noreturn]] int Fail(int error) const { throw std::system_error(error, std::generic_category(), path_); }

  const std::string path_;
  const int number_, error_;
};

}  // namespace

std::optional<std::string> ReadFile(const std::string& path) {
  const Descriptor file(path, O_RDONLY);
  if (file.error() == ENOENT) return std::nullopt;
  struct stat facts{};
  file.Check(::fstat(file.number(), &facts));
  std::string content(static_cast<size_t>(facts.st_size), '\0');
  size_t at = 0;
  while (at < content.size()) {
    const ssize_t count = file.Check(::read(file.number(), content.data() + at, content.size() - at));
    if (count == 0) break;
    at += static_cast<size_t>(count);
  }
  content.resize(at);
  return content;
}

// ---- writing: to a new file, which then replaces the old one ----

static std::string Fresh(const std::string& path) { return path + ".new"; }
static std::string FolderOf(const std::string& path) { return std::filesystem::absolute(path).parent_path(); }

static void WriteFresh(const std::string& path, std::string_view content) {
  std::filesystem::create_directories(FolderOf(path));
  ::unlink(Fresh(path).c_str());
  const Descriptor file(Fresh(path), O_WRONLY | O_CREAT | O_EXCL);
  while (!content.empty())
    content.remove_prefix(static_cast<size_t>(file.Check(::write(file.number(), content.data(), content.size()))));
}
static void SyncFresh(const std::string& path) { Descriptor(Fresh(path), O_RDONLY).Sync(); }
static void MoveIntoPlace(const std::string& path) { std::filesystem::rename(Fresh(path), path); }

void ReplaceFile(const std::string& path, std::string_view content) {
  WriteFresh(path, content);
  SyncFresh(path);
  MoveIntoPlace(path);
  Descriptor(FolderOf(path), O_RDONLY | O_DIRECTORY).Sync();  // so that the renaming is on the disk, too
}

std::set<std::string> ReplaceFiles(const std::map<std::string, std::string_view>& files) {
  if (files.empty()) return {};
  std::set<std::string> left, written, moved;
  for (const auto& [path, _] : files) left.insert(path);
  const auto each = [](const std::set<std::string>& paths, std::set<std::string>& done, auto step) {
    for (const std::string& path : paths)
      Guarded([&] {
        step(path);
        done.insert(path);
      });
  };
  constexpr size_t Few = 10;  // with more files, syncing the whole disk once is faster
  each(left, written, [&](const std::string& path) {
    WriteFresh(path, files.at(path));
    if (files.size() <= Few) SyncFresh(path);
  });
  Guarded([&] {
    const Descriptor folder(FolderOf(files.begin()->first), O_RDONLY | O_DIRECTORY);
    if (files.size() > Few) folder.Check(::syncfs(folder.number()));
    each(written, moved, MoveIntoPlace);
    folder.Sync();
    for (const std::string& path : moved) left.erase(path);
  });
  return left;
}

}  // namespace engine
