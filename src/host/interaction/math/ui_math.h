#pragma once

#include "engine/scene/scene_object.h"
#include "engine/ui/ui_transform.h"

namespace Lumora::Nimbra::Math {

/// Where rectangles of the UI lie on the screen. `UICamera` is the camera of their canvas, and none for an overlay.
namespace STATIC_CLASS UIMath {

/// The corners on the screen, in pixels: lower left, upper left, upper right, lower right.
Engine::Array<Engine::Vector2> GetUIPoints(Engine::Ref<Engine::UiTransform> UIRect,
                                           Engine::Ref<Engine::Camera> UICamera);
/// Whether at least one corner lies inside the screen. Those on its border don't count.
bool IsUIInScreen(Engine::Ref<Engine::UiTransform> UIRect, Engine::Ref<Engine::Camera> UICamera);
/// Where a point of the screen lies in the rectangle of `targetUI`: (0, 0) is its lower left corner, (1, 1) its upper
/// right one.
Engine::Vector2 ScreenPositionToUV(const Engine::Vector2& screenPosition, Engine::Ref<Engine::SceneObject> targetUI,
                                   Engine::Ref<Engine::Camera> UICamera);

}  // namespace UIMath
}  // namespace Lumora::Nimbra::Math
