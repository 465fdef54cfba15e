/*
 * Writes the input to a file in memory, opens it as a bundle and asks for each asset it names as
 * two types, whichever it may be.
 */
#include "engine/content/bundle.h"

#include <filesystem>
#include <fstream>

#include "engine/content/data_asset.h"
#include "engine/core/console.h"

using namespace Engine;

/// A broken bundle doesn't open, and what is broken in one doesn't load.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static const auto silence = Console::SetHandler([](const Console::Line&) {});
  // The process number keeps fuzzers that run side by side from sharing a file.
  static const std::string path = "/dev/shm/nimbra-bundle-" + std::to_string(getpid());
  // The temporary stream closes at the end of this statement, before Open reads the file.
  std::ofstream(path, std::ios::binary).write(data, static_cast<std::streamsize>(size));
  if (const auto bundle = Bundle::Open(path)) {
    for (const Text& name : bundle->AssetNames()) {
      bundle->Load(TypeOf<TextAsset>(), name);
      bundle->Load(TypeOf<BundleManifest>(), name);
    }
    bundle->Unload(true);
  }
  std::filesystem::remove(path);
  return 0;
}
