#pragma once

#include "engine/ui/label.h"

/// Plain rectangles and texts. Sizes are parts of a screen that is 720 units high.
namespace Shell::Widgets {

/// A canvas in front of the app, and of those with a lower `order`. It outlives every scene.
Engine::Ref<Engine::SceneObject> Screen(const char* name, int32_t order);
/// `place` is the middle, seen from that of `parent`.
Engine::Ref<Engine::Image> AddBox(Engine::Ref<Engine::SceneObject> parent, const char* name, Engine::Vector2 place,
                                  Engine::Vector2 size, const Engine::Color& color);
/// Takes no touches, and covers all of `parent`.
Engine::Ref<Engine::Label> AddText(Engine::Ref<Engine::SceneObject> parent, const Engine::Text& text, int32_t size,
                                   const Engine::Color& color);
/// Over all of `parent`: touches don't get through to the app.
void Cover(Engine::Ref<Engine::SceneObject> parent, const Engine::Color& color);

}  // namespace Shell::Widgets
