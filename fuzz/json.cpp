#include "engine/core/unicode.h"
#include "host/base/json/lm_json.h"
#include "support/fuzzing.h"

using namespace Engine;
using namespace Lumora::Corla;

/// Any text reads as something or fails with the reader's own error, and what was read and written reads as the same.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // As a file's content would come: never half a character.
  std::u16string units = Unicode::ToUtf16({reinterpret_cast<const char*>(data), size});
  Text json = Unicode::FromUtf16(units);
  LMJsonObjectPtr tree;
  Value plain;
  try {
    tree = LMJson::Deserialize(json);
  } catch (const LMJsonDeserializeException&) {
    try {
      LMJson::DeserializeWithoutWrapper(json);
      Require(false, "only the form with wrappers refuses the text");
    } catch (const LMJsonDeserializeException&) {
    }
    return 0;
  }
  plain = LMJson::DeserializeWithoutWrapper(json);
  Text written = LMJson::Serialize(tree);
  Require(LMJson::Serialize(plain) == written, "the two forms differ");
  if (!tree) return 0;
  Require(LMJson::Serialize(tree->Unwrap()) == written, "unwrapping changes the values");

  auto options = std::make_shared<LMJsonOptions>();
  for (bool isPlain : {false, true}) {
    options->disableUnicodeString = options->formatJson = isPlain;
    Text form = LMJson::Serialize(tree, options);
    Require(LMJson::Serialize(LMJson::Deserialize(form)) == written, "what was written reads as something else");
  }
  return 0;
}
