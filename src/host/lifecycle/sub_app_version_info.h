#pragma once

#include "host/base/json/lm_json_object.h"

namespace App::Main {

class SubAppVersionInfo;
using SubAppVersionInfoPtr = std::shared_ptr<const SubAppVersionInfo>;

/// The version of a sub-app folder, as its "app.version.json" has it.
class SubAppVersionInfo {
  REFLECT()
 public:
  /// An empty text stands for the default: "0.0.0" and "0".
  explicit SubAppVersionInfo(const Engine::Text& version = nullptr, const Engine::Text& revision = nullptr);

  /// What isn't there has its default.
  static SubAppVersionInfoPtr FromJson(const Lumora::Corla::LMJsonObjectPtr& json);
  Engine::Text ToJson() const;

  PROPERTY const Engine::Text& Version() const { return _version; }    ///< Two to four numbers with dots.
  PROPERTY const Engine::Text& Revision() const { return _revision; }  ///< An integer.

  /// Whether this one is newer; always so than none. Revisions count for equal versions, and only when asked for.
  /// `FormatException` for different texts of which one is no version.
  bool GreaterThan(const SubAppVersionInfoPtr& other, bool compareRevision = false) const;
  Engine::Text ToString() const;  ///< "1.2.3 (20)"

 private:
  Engine::Text _version;
  Engine::Text _revision;
};

}  // namespace App::Main
