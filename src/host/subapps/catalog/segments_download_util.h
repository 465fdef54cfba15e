#pragma once

#include "engine/core/array.h"
#include "host/lifecycle/segments_download_policy.h"

namespace App::Main {

/// Which segments a policy means: the sub-app's own launch options list them.
class SegmentsDownloadUtil {
  REFLECT()
 public:
  static constexpr const char* TAG_SPECIAL_SEGMENTS =
      "额外片段";  ///< The catalog marks sub-apps that have such with it.
  static constexpr const char* OPTION_KEY_MINIMAL = "subAppBaseSegments";
  static constexpr const char* OPTION_KEY_OPTIONAL = "otherBaseSegments";

  /// None of a sub-app that isn't installed.
  static Engine::Array<Engine::Text> GetPolicySegments(const Engine::Text& id, SegmentsDownloadPolicy policy);
  static Engine::Array<Engine::Text> GetPolicySegmentsComplex(const Engine::Text& id, SegmentsDownloadPolicy policy,
                                                              bool checkInstall);
};

}  // namespace App::Main
