/*
 * Hands arbitrary bytes to the loader as the app's package. Each input replaces base.apk in one
 * temporary folder, which lasts for the whole process. The loader then starts over, lists the
 * folders and files, searches each folder and reads each file.
 */
#include <filesystem>
#include <fstream>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "host/base/package/kelvane_loader.h"
#include "support/fuzzing.h"

using namespace Engine;
using Lumora::Corla::KelvaneLoader;
using Lumora::Corla::SearchOption;

namespace {

/// In memory, as the package is written anew for every input.
struct Installation {
  Installation() {
    // mkdtemp writes the real name over the X's in place, so `folder` is right for the settings
    // below.
    if (!mkdtemp(folder.data())) std::abort();
    App::Configure({.package = folder + "/base.apk"});
    Console::SetHandler([](const Console::Line&) {});
  }
  ~Installation() { std::filesystem::remove_all(folder); }
  std::string folder = "/dev/shm/nimbra-package-XXXXXX";
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static const Installation installation;
  const std::string package = installation.folder + "/base.apk", update = installation.folder + "/update";
  // The unnamed stream closes at the end of this statement, so the bytes are written out before
  // the rename.
  std::ofstream(update, std::ios::binary).write(data, static_cast<std::streamsize>(size));
  std::filesystem::rename(update, package);  // a package that is written in place may be taken for the one before
  Try([] {
    constexpr auto kAll = SearchOption::AllDirectories;
    KelvaneLoader::ReInitialize();
    for (const Text& folder : KelvaneLoader::GetDirectories("/", "*", kAll)) {
      Try([&] { KelvaneLoader::GetFiles(folder, "?*"); });
    }
    for (const Text& file : KelvaneLoader::GetFiles("/", nullptr, kAll)) {
      Try([&] { KelvaneLoader::ReadAllText(file); });
    }
  });
  return 0;
}
