#pragma once

#include <memory>

#include "engine/core/array.h"
#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Lumora::Corla {

/// How JSON is written and read. All values of one text share the same options.
struct LMJsonOptions {
  REFLECT()

  enum class DateTimeFormat { Unix, UnixMilliseconds, RFC1123, Sortable, Universal };

  DateTimeFormat datetimeFormat = DateTimeFormat::Unix;
  Engine::Text customDatetimeFromatString;  ///< A pattern for dates. When it isn't empty, it replaces `datetimeFormat`.
  bool disableUnicodeString = false;        ///< Writes characters outside of ASCII as they are, not as "\u" escapes.
  /// The names of members that are neither written nor read.
  MARK(name("ignoredNameArray")) Engine::Array<Engine::Text> ignoredNames;
  bool formatJson = false;  ///< Writes the JSON over several lines.
  int32_t formatJsonIndentSize = 4;
  bool dontSerializeDefaultValues = false;

  HIDDEN bool Ignores(std::string_view name) const {
    auto names = ignoredNames.Span();
    return std::find(names.begin(), names.end(), name) != names.end();
  }
};
using LMJsonOptionsPtr = std::shared_ptr<LMJsonOptions>;

}  // namespace Lumora::Corla
