#pragma once

#include "engine/scene/scene_object.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"

/// Makes the widgets of the debug panel and the inspector, so that they look alike. One unit is a pixel of a screen that is
/// 720 pixels wide or high, whichever is less.
namespace Lumora::Nimbra::Debugging::Widgets {

using Widget = Engine::Ref<Engine::SceneObject>;

constexpr float kRowHeight = 60;
constexpr float kRowWidth = 620;  ///< Two rows fit beside each other on a screen that lies.
constexpr float kGap = 5;

namespace Colors {
constexpr Engine::Color kWindow{0.09f, 0.11f, 0.15f, 0.97f}, kBar{0.13f, 0.16f, 0.21f, 1}, kRow{0.17f, 0.2f, 0.27f, 1},
    kPress{0.21f, 0.34f, 0.58f, 1}, kField{0.1f, 0.12f, 0.17f, 1}, kOn{0.26f, 0.7f, 0.45f, 1},
    kOff{0.36f, 0.4f, 0.48f, 1}, kText{0.94f, 0.96f, 0.98f, 1}, kFaint{0.62f, 0.68f, 0.77f, 1};
}  // namespace Colors

/// A canvas that lies over the app's own and keeps its size on all screens.
void MakeCanvas(const Widget& root, int32_t sortingOrder);

/// A rectangle that fills its parent.
Widget Add(const Widget& parent, const Engine::Text& name);
Engine::Ref<Engine::UiTransform> RectangleOf(const Widget& object);
/// Puts an object between these corners of its parent, each given from 0 to 1, and moved by so many units.
void Place(const Widget& object, Engine::Vector2 min, Engine::Vector2 max, Engine::Vector2 minOffset = {},
           Engine::Vector2 maxOffset = {});
/// How much room a layout gives the object; 0 leaves that to its content.
Engine::Ref<Engine::LayoutElement> Size(const Widget& object, float width, float height = kRowHeight);

Engine::Ref<Engine::Image> AddBox(const Widget& parent, const Engine::Text& name, const Engine::Color& color,
                                  bool isRound = true);
Engine::Ref<Engine::Label> AddLabel(const Widget& parent, const Engine::Text& text, int32_t size = 22,
                                    Engine::TextAnchor alignment = Engine::TextAnchor::MiddleLeft);
Engine::Ref<Engine::Button> AddButton(const Widget& parent, const Engine::Text& name, const Engine::Text& caption,
                                      Engine::Action<> onClick, const Engine::Color& color = Colors::kPress);
/// A line of text over what follows, in a layout.
void AddHeading(const Widget& parent, const Engine::Text& text);
/// Shows its children in rows, as many beside each other as there is room for.
Widget AddFlow(const Widget& parent, const Engine::Text& name);

void DestroyChildren(const Widget& object);

}  // namespace Lumora::Nimbra::Debugging::Widgets
