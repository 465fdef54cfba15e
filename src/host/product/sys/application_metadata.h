#pragma once

#include "engine/core/value.h"

namespace Pivra::Impl::Sys::Info {

/// What the app package says about itself, by keys. It is read once. A value of another kind, and a package that can't
/// be read, are told on the console, and give false, 0 or an empty text.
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
