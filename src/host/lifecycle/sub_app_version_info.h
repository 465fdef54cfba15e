#pragma once

#include "host/base/json/lm_json_object.h"

namespace App::Main {

class SubAppVersionInfo;
using SubAppVersionInfoPtr = std::shared_ptr<const SubAppVersionInfo>;

/// The version of a sub-app folder, as its "app.version.json" has it.
class SubAppVersionInfo {
  REFLECT()
 public:
  /// An absent or empty text stands for the default, which is "0.0.0" for the version and "0" for the revision.
  explicit SubAppVersionInfo(const Engine::Text& version = nullptr, const Engine::Text& revision = nullptr);

  /// Reads the version and the revision. Missing ones have their default.
  static SubAppVersionInfoPtr FromJson(const Lumora::Corla::LMJsonObjectPtr& json);
  Engine::Text ToJson() const;

  /// The version: two to four numbers, separated by dots.
  PROPERTY const Engine::Text& Version() const { return _version; }
  PROPERTY const Engine::Text& Revision() const { return _revision; }  ///< The revision, which is an integer.

  /// Whether this version is newer than `other`. Any version is newer than none. With `compareRevision`, the revisions
  /// decide between equal versions. Throws `FormatException` when the texts differ and one of them isn't a version.
  bool GreaterThan(const SubAppVersionInfoPtr& other, bool compareRevision = false) const;
  Engine::Text ToString() const;  ///< Version and revision: "1.2.3 (20)".

 private:
  Engine::Text _version;
  Engine::Text _revision;
};

}  // namespace App::Main
