#include "engine/content/asset_format.h"
#include "engine/content/stored_document.h"
#include "engine/core/console.h"
#include "engine/scene/scene_object.h"
#include "support/fuzzing.h"

using namespace Engine;

namespace {

struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
};

}  // namespace

/// The first line is a file's name, which tells what it is; the rest is its content.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static const auto silence = Console::SetHandler([](const Console::Line&) {});
  const std::string_view input(data, size);
  const size_t end = std::min(input.find('\n'), size);
  const Text name = input.substr(0, end);
  const Bytes content = BytesOf(input.substr(std::min(end + 1, size)));
  Try([&] {
    for (const TypeInfo* type : AssetFormat::TypesOfFile(name)) {
      const AssetFormat* format = AssetFormat::Find(name, *type);
      Try([&] { format->decode({name, content, nullptr}).finish(NoAssets()); });
    }
    if (name.View().ends_with(".scene")) {
      const StoredDocument document(ViewOf(content), name);
      document.Check();
      const auto made = document.MakeTemplate(NoAssets());
    }
  });
  return 0;
}
