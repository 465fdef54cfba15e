#pragma once

#include <optional>

#include "engine/scene/hot_code.h"
#include "engine/ui/graphic.h"
#include "host/base/easing/ease.h"
#include "host/base/global/mono_singleton.h"

namespace Lumora::Nimbra::Interaction {

/// Covers the screen with a mask that closes towards a point, and opens it again, so that things can be swapped unseen.
///
///     SceneTrans.Shrink(() => ShowNextRoom());                     // it opens again by itself
///
///     SceneTrans.Shrink(() => LoadRoom(then: () => SceneTrans.Expand()), autoExpand: false);
///
/// An ease is an `IEaseEvaluator`, an `AnimationCurve` or an `EaseKind`. With anything else the mask moves evenly.
class SceneTrans : public Corla::LegitSingletonBase<SceneTrans> {
  REFLECT()
 public:
  // What new options begin with.
  inline static Engine::Color defaultMaskColor;
  inline static std::shared_ptr<Engine::Texture> defaultMaskTex;
  inline static Engine::Value defaultShrinkEase = Corla::Ease::Linear;
  inline static Engine::Value defaultExpandEase = Corla::Ease::InExpo;
  inline static float defaultInitialScale = 3;

  struct Options {
    REFLECT(class)
    Engine::Color maskColor = defaultMaskColor;  ///< With an opacity of 0 the mask keeps its present colour.
    std::shared_ptr<Engine::Texture> maskTex =
        defaultMaskTex;  ///< The shape of the opening. None keeps the present one.
    float initialScale =
        defaultInitialScale;  ///< The size of the open shape, measured by the longer side of the screen.
    Engine::Action<> onExpandComplete;
    Engine::Value shrinkEase = defaultShrinkEase;
    Engine::Value expandEase = defaultExpandEase;
    std::optional<Engine::Vector2> shrinkScreenPosition;  ///< Where the mask closes; the middle if it isn't set.
    std::optional<Engine::Vector2> expandScreenPosition;
  };
  struct ExpandOptions {
    REFLECT(class)
    Engine::Color maskColor;
    std::shared_ptr<Engine::Texture> maskTex = defaultMaskTex;
    Engine::Value expandEase = defaultExpandEase;
    std::optional<Engine::Vector2> expandScreenPosition;
  };

  static Engine::Ref<SceneTrans> GetIns();  ///< The mask, which is made when there is none.
  static bool IsRuning();                   ///< Whether a mask is closing or opening.
  PROPERTY bool IsRunning() const { return currentTransitMode != Mode::Idle; }

  // While the mask moves, another call is ignored unless `overwriteAction` is set. It then goes on from where it is.
  /// Closes the mask, in half a second if `transitionTime` isn't above 0. With `autoExpand` it opens after the callback,
  /// unless that has started something itself.
  static void Shrink(Engine::Action<> onShrinkComplete, bool overwriteAction = false, float transitionTime = 0.5f,
                     bool autoExpand = true, std::shared_ptr<Options> options = nullptr);
  static void Expand(bool overwriteAction = false, float transitionTime = 0.5f, Engine::Action<> onComplete = nullptr,
                     std::shared_ptr<ExpandOptions> options = nullptr);
  static void SetMaskCenter(const Engine::Vector2& screenPosition);  ///< Moves the centre of a running transition.
  static void Kill();  ///< Removes the mask at once, without any callback.

 protected:
  void OnAwake() override;
  void OnStart() override { UpdateSize(false); }
  void OnUpdate() override { Step(); }

 private:
  enum class Mode { Idle, Shrinking, Expanding };

  HIDDEN void Begin(Mode mode, float transitionTime);
  HIDDEN void Step();
  HIDDEN void Finish();
  HIDDEN void Dress(const Engine::Color& color, const std::shared_ptr<Engine::Texture>& texture);
  HIDDEN void UpdateSize(bool force);
  HIDDEN void SetCenter(const Engine::Vector2& center);
  HIDDEN Engine::Vector2 MaskCenterOf(const Engine::Vector2& screen) const;

  HIDDEN Engine::Ref<Engine::Image> maskImg;
  HIDDEN std::shared_ptr<Engine::Material> maskMat;
  HIDDEN float currentTransitTime = 0;
  HIDDEN float targetTransitTime = 0;
  HIDDEN Mode currentTransitMode = Mode::Idle;
  HIDDEN std::shared_ptr<Options> options = std::make_shared<Options>();
  HIDDEN bool autoExpand = false;
  HIDDEN Engine::Action<> onShrinkComplete;
  HIDDEN Engine::Action<> onExpandComplete;
  HIDDEN Engine::Vector2 cachedCanvasSize;
  HIDDEN Engine::Vector2 calculatedShrinkCenter = {0.5f, 0.5f};
  HIDDEN Engine::Vector2 calculatedExpandCenter = {0.5f, 0.5f};
  HIDDEN int32_t _begun = 0;                      // so many transitions
  HIDDEN std::shared_ptr<Engine::HotCode> _game;  // that has covered the screen
};

}  // namespace Lumora::Nimbra::Interaction
