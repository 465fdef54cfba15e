#include "host/net/cache/cache_files.h"

#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "host/base/json/lm_json.h"
#include "host/net/cache/cache_support.h"

namespace Lumora::Nimbra {

using namespace Engine;
using Corla::LMJson;

namespace {

constexpr int64_t kLargeFile = 1 << 20;

}  // namespace

Value Caching::ReadMeta(const Text& path, const TypeInfo& type, std::string_view owner) {
  if (!Files::FileExists(path)) return {};
  auto damaged = [&](int step) {
    LogError(fmt::format("无法解析metadata{}, {}", step, owner));
    return Value();
  };
  const Text text = Unicode::Decode(ViewOf(Files::ReadAll(path)));
  if (text.IsBlank()) return damaged(1);
  const auto json = LMJson::DeserializeSafeMode(text);
  if (!json) return damaged(2);
  const Value meta = json->ToOrNone(type);
  return meta.Type() ? meta : damaged(3);
}

void Caching::WriteMeta(const Text& path, const Value& meta) {
  // The old content is overwritten, and not deleted first. That works on a full disk, too, and it is faster, because
  // file systems flush files that were emptied.
  const Bytes line = BytesOf(LMJson::Serialize(meta) + "\n");
  const StreamPtr file = Files::Open(path, Files::Mode::OpenOrCreate, Files::Access::Write);
  file->Write(line.Span());
  if (file->Length() > file->Position()) file->SetLength(file->Position());
}

void Caching::WriteMarker(const Text& copyPath) { Files::WriteEmpty(MarkerPath(copyPath)); }

void Caching::DeleteCopy(const Text& path) {
  if (!Files::FileExists(path) || Files::Size(path) < kLargeFile) return Files::DeleteFile(path);
  Workers::Post([content = Files::Unlink(path)] {});
}

}  // namespace Lumora::Nimbra
