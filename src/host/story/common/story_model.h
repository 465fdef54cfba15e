#pragma once

#include "engine/core/dictionary.h"
#include "host/services/save/save.h"

namespace Lumora::Nimbra::Story {

/// What all parts of a story know of it. Hot code tells here which class runs each interaction:
///
///     StoryModel.AddTypeMapping("scenes/pond.scene", "Pond");
class StoryModel {
  REFLECT()
 public:
  static constexpr const char* PROGRESS_KEY = "progress";
  static constexpr const char* COMPLETE_STATE = "complete_state";

  PROPERTY static bool IsDebug();
  /// Buttons take a press only while this is true. A press clears it until its animation has ended.
  inline static bool ButtonState = false;
  inline static bool IsCompleteAllInteractive = false;  ///< Whether the last big interaction has been unlocked.
  inline static bool HasUnlock = false;                 ///< Whether any big interaction has been unlocked.

  /// The full name of the hot class for each scene of an interaction. The first one that was added for a scene counts.
  /// What a game has added is forgotten when another one adds its own after its end.
  PROPERTY static const std::shared_ptr<Engine::Dictionary<Engine::Text, Engine::Text>>& TypeMapping();
  static void AddTypeMapping(const Engine::Text& sceneResKey, const Engine::Text& typeName);
  static void ClearTypeMapping();

  PROPERTY static Pivra::Save::IRegionPtr Data();  ///< What the running sub-app has saved.
  static Engine::Text GetSubAppID();
  /// The path of one of the running sub-app's videos, in the device's language unless another one is given.
  static Engine::Text GetVideoPath(const Engine::Text& filename, const Engine::Text& language = nullptr);
};

}  // namespace Lumora::Nimbra::Story
