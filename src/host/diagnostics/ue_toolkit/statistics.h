#pragma once

#include "engine/ui/label.h"
#include "host/base/global/mono_singleton.h"
#include "host/services/save/save.h"

namespace Lumora::Nimbra::UEToolkit {

/// Counts what happens in a game, from one run to the next. All of it does nothing in ordinary builds.
class Statistics {
  REFLECT()
 public:
  static constexpr const char* ENTRANCE_SCENE_NAME = "__UE_Entrance__";

  enum class DisplayType { CurrentScene, EntranceScene, Any };  ///< The scenes in which a line is seen.
  struct DataItem {
    REFLECT()
    Engine::Text keyword;
    int32_t count = 0;
    Engine::Text sceneName;               ///< Empty for all scenes.
    bool removeAfterSceneChange = false;  ///< Whether the next change of scenes ends it.
  };
  using DataItemPtr = std::shared_ptr<DataItem>;

  PROPERTY static Engine::Text CurrentSceneName();
  /// Replaces the name of the active scene, until a scene is unloaded.
  static void SetCustomSceneName(const Engine::Text& sceneName);
  PROPERTY static std::vector<DataItemPtr> Data();

  static void Count(const Engine::Text& name, DisplayType displayType = DisplayType::CurrentScene,
                    bool removeAfterSceneChange = false);
  /// Shows a text that isn't counted.
  static void Keyword(const Engine::Text& name, DisplayType displayType = DisplayType::CurrentScene,
                      bool removeAfterSceneChange = false);
  static void AutoRemoveData();  ///< What a change of scenes ends.
  static Engine::Text GetSceneName(DisplayType dt);

 private:
  HIDDEN static void Note(const Engine::Text& name, int32_t more, DisplayType displayType, bool removeAfterSceneChange);
  HIDDEN static Pivra::Save::IRegion& Region();
  inline static Engine::Text _customSceneName;
};

/// Shows the lines of the current scene. It is made when it is first asked for, and stays.
class StatisticsDisplay : public Corla::LegitSingletonBase<StatisticsDisplay> {
  REFLECT()
 public:
  PROPERTY static Engine::Ref<StatisticsDisplay> Ins();
  PROPERTY static bool HasIns() { return static_cast<bool>(_instance); }
  void UpdateData();

 protected:
  void OnAwake() override;
  void OnDestroying() override;

 private:
  HIDDEN void OnSceneUnloaded(const Engine::Ref<Engine::Scene>& scene);
  HIDDEN void OnSceneChanged(const Engine::Ref<Engine::Scene>& before, const Engine::Ref<Engine::Scene>& now);

  MARK(Stored) Engine::Ref<Engine::Label> _display;
};

}  // namespace Lumora::Nimbra::UEToolkit
