#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

/// What texts are asked for all over the app. Hot code knows this class without a namespace.
class StringExtensions {
  REFLECT()
 public:
  /// In hexadecimal digits. Absent and empty texts stay what they are.
  MARK(Extension) static Engine::Text ToMD5(const Engine::Text& str, bool upper = false);
  MARK(Extension) static Engine::Text ToSHA1(const Engine::Text& str, bool upper = false);

  /// The URL under which a web request finds a file, in the app package or on the device.
  MARK(Extension) static Engine::Text ToUWRUrl(const Engine::Text& filePath);
};
