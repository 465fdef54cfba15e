#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

/// The path of a file that always comes out the same, and takes long to make. The first test that needs it lets `make` write
/// it, and it stays beside the build's programs for all others. `origin` tells everything that it's made from.
///
///     MadeOnce(source + options, "guest.dll", [&](const std::string& path) { Compile(source, options, path); });
inline std::string MadeOnce(const std::string& origin, const std::string& name,
                            const std::function<void(const std::string& path)>& make) {
  struct Lock {
    explicit Lock(const std::string& folder) : _folder(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
      flock(_folder, LOCK_EX);
    }
    Lock(const Lock&) = delete;
    ~Lock() { close(_folder); }

   private:
    int _folder;
  };
  const auto build = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
  const auto folder = build / "made" / fmt::format("{:016x}", std::hash<std::string>()(origin));
  const auto unfinished = folder / "unfinished";
  std::filesystem::create_directories(unfinished);
  const Lock lock(folder);  // others that need it wait
  if (!std::filesystem::exists(folder / name)) {
    make((unfinished / name).string());
    std::filesystem::rename(unfinished / name, folder / name);
  }
  return (folder / name).string();
}
