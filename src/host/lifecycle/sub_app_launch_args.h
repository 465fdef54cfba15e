#pragma once

#include "host/base/json/lm_json_object.h"

namespace App::Main {

/// One record of a sub-app's "entries.json".
struct SubAppEntryData {
  REFLECT()
  Engine::Text label;
  Engine::Text resKey;                     ///< Of the entry's scene, in the sub-app's catalog.
  Lumora::Corla::LMJsonObjectPtr options;  ///< The sub-app's own affair.
};
using SubAppEntryDataPtr = std::shared_ptr<SubAppEntryData>;

/// What a loader found in a sub-app's folder.
struct SubAppLaunchArgs {
  REFLECT()
  PROPERTY Engine::Text EntryResKey;       ///< Blank: the first entry.
  PROPERTY bool NoSceneSwitching = false;  ///< Starts on the scene that is there.
  PROPERTY Engine::Text ResourceRoot;      ///< The folder.
  PROPERTY Engine::Array<SubAppEntryDataPtr> Entries;
  PROPERTY std::shared_ptr<Lumora::Corla::LMJsonDictionary> Options;  ///< The launch options.
};
using SubAppLaunchArgsPtr = std::shared_ptr<SubAppLaunchArgs>;

}  // namespace App::Main
