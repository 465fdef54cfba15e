#pragma once

#include "host/base/json/lm_json_object.h"

namespace App::Main {

/// One record of a sub-app's "entries.json".
struct SubAppEntryData {
  REFLECT()
  Engine::Text label;
  Engine::Text resKey;                     ///< The key of the entry's scene in the sub-app's catalog.
  Lumora::Corla::LMJsonObjectPtr options;  ///< Options for the sub-app itself; the host doesn't read them.
};
using SubAppEntryDataPtr = std::shared_ptr<SubAppEntryData>;

/// What a loader found in a sub-app's folder.
struct SubAppLaunchArgs {
  REFLECT()
  /// The scene's key of the entry to start with. When it is blank, the first entry is used.
  PROPERTY Engine::Text EntryResKey;
  PROPERTY bool NoSceneSwitching = false;  ///< Starts the sub-app without changing the scene.
  PROPERTY Engine::Text ResourceRoot;      ///< The sub-app's folder.
  PROPERTY Engine::Array<SubAppEntryDataPtr> Entries;
  PROPERTY std::shared_ptr<Lumora::Corla::LMJsonDictionary> Options;  ///< The launch options.
};
using SubAppLaunchArgsPtr = std::shared_ptr<SubAppLaunchArgs>;

}  // namespace App::Main
