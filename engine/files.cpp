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

// An open file or folder. If it couldn't be opened, error() is the value of errno, and descriptor() and Sync() throw.
class Descriptor {
 public:
  Descriptor(const std::string& path, int flags)
      : path_(path), descriptor_(::open(path_.c_str(), flags | O_CLOEXEC, 0600)), error_(descriptor_ < 0 ? errno : 0) {}
  ~Descriptor() {
    if (descriptor_ >= 0) ::close(descriptor_);
  }
  Descriptor(const Descriptor&) = delete;

  int error() const { return error_; }
  int descriptor() const { return error_ ? Fail(error_) : descriptor_; }
  // Returns the result of a system call. Throws if the result is negative, which means that the call has failed.
  ssize_t Check(ssize_t result) const { return result < 0 ? Fail(errno) : result; }
  void Sync() const { Check(::fsync(descriptor())); }

 private:
  // The result's type is int, so that conditional expressions can contain the call.
  [[noreturn]] int Fail(int error) const { throw std::system_error(error, std::generic_category(), path_); }

  const std::string path_;
  const int descriptor_, error_;
};

}  // namespace

std::optional<std::string> ReadFile(const std::string& path) {
  const Descriptor file(path, O_RDONLY);
  if (file.error() == ENOENT) return std::nullopt;
  struct stat info{};
  file.Check(::fstat(file.descriptor(), &info));
  std::string content(static_cast<size_t>(info.st_size), '\0');
  size_t length = 0;
  while (length < content.size()) {
    const ssize_t count = file.Check(::read(file.descriptor(), content.data() + length, content.size() - length));
    if (count == 0) break;
    length += static_cast<size_t>(count);
  }
  content.resize(length);
  return content;
}

// ---- writing ----

// A new file is first written to this path. When it is complete, it replaces the old file at `path`.
static std::string TemporaryPath(const std::string& path) { return path + ".new"; }
static std::string FolderOf(const std::string& path) { return std::filesystem::absolute(path).parent_path(); }

static void WriteTemporary(const std::string& path, std::string_view content) {
  std::filesystem::create_directories(FolderOf(path));
  ::unlink(TemporaryPath(path).c_str());
  const Descriptor file(TemporaryPath(path), O_WRONLY | O_CREAT | O_EXCL);
  while (!content.empty())
    content.remove_prefix(static_cast<size_t>(file.Check(::write(file.descriptor(), content.data(), content.size()))));
}
static void SyncTemporary(const std::string& path) { Descriptor(TemporaryPath(path), O_RDONLY).Sync(); }
static void MoveIntoPlace(const std::string& path) { std::filesystem::rename(TemporaryPath(path), path); }

void ReplaceFile(const std::string& path, std::string_view content) {
  WriteTemporary(path, content);
  SyncTemporary(path);
  MoveIntoPlace(path);
  Descriptor(FolderOf(path), O_RDONLY | O_DIRECTORY).Sync();  // without this, a power cut could undo the renaming
}

// Calls `step` for each path. Logs exceptions, and returns the paths for which `step` has thrown none.
static std::set<std::string> TryForEach(const std::set<std::string>& paths, const auto& step) {
  std::set<std::string> succeeded;
  for (const std::string& path : paths)
    Guarded([&] {
      step(path);
      succeeded.insert(path);
    });
  return succeeded;
}

std::set<std::string> ReplaceFiles(const std::map<std::string, std::string_view>& content_by_path) {
  if (content_by_path.empty()) return {};
  // Contains all files at first, and only the failed ones at the end.
  std::set<std::string> not_replaced;
  for (const auto& [path, _] : content_by_path) not_replaced.insert(path);
  constexpr size_t MaxSeparateSyncs = 10;  // with more files, syncing the whole disk once is faster
  const bool syncs_separately = content_by_path.size() <= MaxSeparateSyncs;
  const std::set<std::string> written = TryForEach(not_replaced, [&](const std::string& path) {
    WriteTemporary(path, content_by_path.at(path));
    if (syncs_separately) SyncTemporary(path);
  });
  Guarded([&] {
    // All files are in the same folder.
    const Descriptor folder(FolderOf(content_by_path.begin()->first), O_RDONLY | O_DIRECTORY);
    if (!syncs_separately) folder.Check(::syncfs(folder.descriptor()));
    const std::set<std::string> moved = TryForEach(written, MoveIntoPlace);
    folder.Sync();  // if this throws, all files count as not replaced, since a power cut could undo the renaming
    for (const std::string& path : moved) not_replaced.erase(path);
  });
  return not_replaced;
}

}  // namespace engine
