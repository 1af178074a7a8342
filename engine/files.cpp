#include "engine/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <system_error>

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

static void MoveIntoPlace(const std::string& written, const std::string& path) {
  Descriptor(written, O_RDONLY).Sync();
  std::filesystem::rename(written, path);
  const std::string folder = std::filesystem::absolute(path).parent_path();
  Descriptor(folder, O_RDONLY | O_DIRECTORY).Sync();  // the new name is on the disk too
}

void ReplaceFile(const std::string& path, std::string_view content) {
  std::filesystem::create_directories(std::filesystem::absolute(path).parent_path());
  const std::string fresh = path + ".new";
  ::unlink(fresh.c_str());
  {
    const Descriptor file(fresh, O_WRONLY | O_CREAT | O_EXCL);
    while (!content.empty())
      content.remove_prefix(static_cast<size_t>(file.Check(::write(file.number(), content.data(), content.size()))));
  }
  MoveIntoPlace(fresh, path);
}

}  // namespace engine
