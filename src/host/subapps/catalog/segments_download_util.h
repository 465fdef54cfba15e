#pragma once

#include "engine/core/array.h"
#include "host/lifecycle/segments_download_policy.h"

namespace App::Main {

/// Tells which segments a policy stands for. They are listed in the sub-app's own launch options.
class SegmentsDownloadUtil {
  REFLECT()
 public:
  static constexpr const char* TAG_SPECIAL_SEGMENTS =
      "额外片段";  ///< The catalog marks sub-apps that have such with it.
  static constexpr const char* OPTION_KEY_MINIMAL = "subAppBaseSegments";
  static constexpr const char* OPTION_KEY_OPTIONAL = "otherBaseSegments";

  /// The segments for a policy. There are none when the sub-app isn't installed.
  static Engine::Array<Engine::Text> GetPolicySegments(const Engine::Text& id, SegmentsDownloadPolicy policy);
  static Engine::Array<Engine::Text> GetPolicySegmentsComplex(const Engine::Text& id, SegmentsDownloadPolicy policy,
                                                              bool checkInstall);
};

}  // namespace App::Main
