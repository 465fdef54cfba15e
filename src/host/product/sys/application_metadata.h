#pragma once

#include "engine/core/value.h"

namespace Pivra::Impl::Sys::Info {

/// The app package's own settings, by key. They are read once. When the package can't be read or a value is of another
/// kind, a line is written to the console, and the result is false, 0 or an empty text.
///
///     Text channel = ApplicationMetadata::GetString("UMENG_CHANNEL", "A000");
class ApplicationMetadata {
  REFLECT()
 public:
  static bool GetBoolean(const Engine::Text& key, bool defaultValue);
  static int32_t GetInt(const Engine::Text& key, int32_t defaultValue);
  static float GetFloat(const Engine::Text& key, float defaultValue);
  static Engine::Text GetString(const Engine::Text& key, const Engine::Text& defaultValue);
};

}  // namespace Pivra::Impl::Sys::Info
