#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

/// Functions of texts that the whole app uses. C# finds this class without a namespace.
class StringExtensions {
  REFLECT()
 public:
  /// The text's MD5 checksum in hexadecimal digits. For an absent or empty text it is that text itself.
  MARK(Extension) static Engine::Text ToMD5(const Engine::Text& str, bool upper = false);
  MARK(Extension) static Engine::Text ToSHA1(const Engine::Text& str, bool upper = false);

  /// The URL under which a web request finds a file, in the app package or on the device.
  MARK(Extension) static Engine::Text ToUWRUrl(const Engine::Text& filePath);
};
