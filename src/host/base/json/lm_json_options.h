#pragma once

#include <memory>

#include "engine/core/array.h"
#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Lumora::Corla {

/// How JSON is written and read. Shared by all values of one text.
struct LMJsonOptions {
  REFLECT()

  enum class DateTimeFormat { Unix, UnixMilliseconds, RFC1123, Sortable, Universal };

  DateTimeFormat datetimeFormat = DateTimeFormat::Unix;
  Engine::Text customDatetimeFromatString;  ///< When not empty, a pattern in place of `datetimeFormat`.
  bool disableUnicodeString = false;        ///< Leaves characters outside of ASCII as they are.
  /// Members that are neither written nor read.
  MARK(name("ignoredNameArray")) Engine::Array<Engine::Text> ignoredNames;
  bool formatJson = false;  ///< Over several lines.
  int32_t formatJsonIndentSize = 4;
  bool dontSerializeDefaultValues = false;

  HIDDEN bool Ignores(std::string_view name) const {
    auto names = ignoredNames.Span();
    return std::find(names.begin(), names.end(), name) != names.end();
  }
};
using LMJsonOptionsPtr = std::shared_ptr<LMJsonOptions>;

}  // namespace Lumora::Corla
