/*
 * Makes scene objects for the shell's screens. Screen gives a canvas of its own, and the other
 * functions hang an image or a label below the parent they are given.
 */
#include "shell_screens/widgets.h"

#include "engine/scene/scene_object.h"

namespace Shell {

using namespace Engine;

namespace {

constexpr int32_t kAboveTheApp = 30'000;
constexpr Vector2 kReference{1280, 720};

template <class T>
Ref<T> Add(Ref<SceneObject> parent, const char* name) {
  const Ref<SceneObject> object = SceneObject::Create(name);
  object->SetParent(parent, false);
  return object->AddComponent<T>();
}

void Fill(const Ref<Graphic>& widget) {
  // With its anchors in opposite corners of the parent and no size added, the widget is as large
  // as the parent: a label in a box of 300 by 70 is 300 by 70.
  widget->GetRectangle()->SetAnchors({0, 0}, {1, 1});
  widget->GetRectangle()->SetSizeDelta({0, 0});
}

}  // namespace

Ref<SceneObject> Widgets::Screen(const char* name, int32_t order) {
  const Ref<SceneObject> object = SceneObject::Create(name);
  object->KeepAcrossLoads();
  object->AddComponent<Canvas>()->sortingOrder = kAboveTheApp + order;
  const auto scaler = object->AddComponent<CanvasScaler>();
  scaler->scaleMode = CanvasScaleMode::ScaleWithScreen;
  scaler->referenceResolution = kReference;
  // Scales by height alone: a screen of 2400 by 1080 pixels has a scale of 1.5 and is 1600 by 720
  // units.
  scaler->match = 1;
  return object;
}

Ref<Image> Widgets::AddBox(Ref<SceneObject> parent, const char* name, Vector2 place, Vector2 size, const Color& color) {
  const Ref<Image> box = Add<Image>(parent, name);
  box->GetRectangle()->SetAnchoredPosition(place);
  box->GetRectangle()->SetSizeDelta(size);
  box->SetColor(color);
  return box;
}

Ref<Label> Widgets::AddText(Ref<SceneObject> parent, const Text& text, int32_t size, const Color& color) {
  const Ref<Label> label = Add<Label>(parent, "Text");
  Fill(label);
  label->SetText(text);
  label->SetFontSize(size);
  label->SetAlignment(TextAnchor::MiddleCenter);
  label->SetColor(color);
  // Otherwise the text would catch the touches meant for what lies under it.
  label->raycastTarget = false;
  return label;
}

void Widgets::Cover(Ref<SceneObject> parent, const Color& color) {
  const Ref<Image> cover = Add<Image>(parent, "Cover");
  Fill(cover);
  cover->SetColor(color);
}

}  // namespace Shell
