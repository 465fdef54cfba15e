#pragma once

#include "host/base/json/lm_json_hooks.h"
#include "host/base/json/lm_json_options.h"

namespace Lumora::Corla {

/// Reads JSON leniently and in one pass: what makes no sense becomes none, and only text that ends too early, a broken
/// `\u` escape and nesting beyond `kMaxDepth` are errors. `LMJson` is the way in for everyone else.
class LMJsonParser {
  REFLECT()
 public:
  enum class TOKEN {
    NONE,
    CURLY_OPEN,
    CURLY_CLOSE,
    SQUARED_OPEN,
    SQUARED_CLOSE,
    COLON,
    COMMA,
    STRING,
    NUMBER,
    TRUE,
    FALSE,
    NULL_,
  };
  static constexpr std::string_view WORD_BREAK = "{}[],:\"";
  /// Containers inside each other, for the reader and the writer alike: what was written can be read.
  static constexpr int kMaxDepth = 500;

  static inline std::vector<std::shared_ptr<ILMJsonValueConverter>> ValueConverters;
  static inline std::vector<std::shared_ptr<ILMJsonDeserializeHandler>> DeserializeHandlers;

  static Engine::Value Parse(const Engine::Text& jsonString, bool noWrapperObj = false,
                             const LMJsonOptionsPtr& options = nullptr);
  static bool IsWordBreak(char16_t c);
};

}  // namespace Lumora::Corla
