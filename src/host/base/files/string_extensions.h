#pragma once

#include "engine/core/text.h"

/// What texts are asked for all over the app. Hot code knows this class without a namespace.
class StringExtensions {
 public:
  /// In hexadecimal digits. Absent and empty texts stay what they are.
  static Engine::Text ToMD5(const Engine::Text& str, bool upper = false);
  static Engine::Text ToSHA1(const Engine::Text& str, bool upper = false);

  /// The URL under which a web request finds a file, in the app package or on the device.
  static Engine::Text ToUWRUrl(const Engine::Text& filePath);
};
