/*
 * Builds the panel's basic widgets out of scene objects. Add makes an object with a UiTransform
 * that fills its parent, and the boxes, labels, buttons, headings and flows all start from it and
 * add their own components. Place then sets an object between corners of its parent, while Size is
 * for the children of a layout. The round boxes share one sprite.
 */
#include "host/diagnostics/panel/widgets.h"

#include <algorithm>
#include <cmath>

namespace Lumora::Nimbra::Debugging::Widgets {

using namespace Engine;
using Widget = Ref<SceneObject>;

namespace {

/// A white square with round corners that can be stretched to any size.
std::shared_ptr<Sprite> RoundSprite() {
  constexpr int32_t kRadius = 16;
  constexpr float kPixelsPerUnit = 200;  // two pixels a unit stay sharp on large screens
  auto texture = std::make_shared<Texture>(2 * kRadius, 2 * kRadius);
  for (int32_t y = 0; y < 2 * kRadius; ++y) {
    for (int32_t x = 0; x < 2 * kRadius; ++x) {
      const auto middle = static_cast<float>(kRadius);
      const float distance = std::hypot(static_cast<float>(x) + 0.5f - middle, static_cast<float>(y) + 0.5f - middle);
      // The edge fades over one pixel, which smooths the circle: alpha is 1 up to a distance of
      // 15.5, 0.5 at 16 and 0 from 16.5.
      texture->SetPixel(x, y, Color{1, 1, 1, std::clamp(middle + 0.5f - distance, 0.f, 1.f)});
    }
  }
  texture->Apply();
  constexpr auto kSize = static_cast<float>(2 * kRadius), kBorder = static_cast<float>(kRadius);
  // The borders cut the sprite into its four corners, which keep their shape when a sliced image
  // is stretched.
  return Sprite::Create(
      texture, {0, 0, kSize, kSize}, {0.5f, 0.5f}, kPixelsPerUnit, {kBorder, kBorder, kBorder, kBorder});
}

}  // namespace

void MakeCanvas(const Widget& root, int32_t sortingOrder) {
  constexpr float kReference = 720;
  root->AddComponent<Canvas>()->sortingOrder = sortingOrder;
  const Ref<CanvasScaler> scaler = root->AddComponent<CanvasScaler>();
  scaler->scaleMode = CanvasScaleMode::ScaleWithScreen;
  scaler->referenceResolution = {kReference, kReference};
  // Expand takes the smaller of the two scales: a screen of 1080 by 1920 is scaled by 1.5, which
  // makes the canvas 720 by 1280.
  scaler->screenMatch = ScreenMatch::Expand;
}

Widget Add(const Widget& parent, const Text& name) {
  Widget object = SceneObject::Create(name);
  object->SetParent(parent, false);
  object->AddComponent<UiTransform>();
  // Place works on the UiTransform, so that has to be added before.
  Place(object, {0, 0}, {1, 1});
  return object;
}

Ref<UiTransform> RectangleOf(const Widget& object) { return object->GetTransform().As<UiTransform>(); }

void Place(const Widget& object, Vector2 min, Vector2 max, Vector2 minOffset, Vector2 maxOffset) {
  const Ref<UiTransform> rectangle = RectangleOf(object);
  // The offsets are measured from the anchors, so the anchors are set first. A margin needs a
  // negative maxOffset: {5, 5} and {-5, -5} leave 5 units on each side.
  rectangle->SetAnchors(min, max);
  rectangle->SetOffsetMin(minOffset);
  rectangle->SetOffsetMax(maxOffset);
}

Ref<LayoutElement> Size(const Widget& object, float width, float height) {
  // Each call adds a LayoutElement, so call this once for an object and change the returned
  // element afterwards.
  const Ref<LayoutElement> element = object->AddComponent<LayoutElement>();
  if (width > 0) element->preferredWidth = width;
  if (height > 0) element->preferredHeight = height;
  return element;
}

Ref<Image> AddBox(const Widget& parent, const Text& name, const Color& color, bool isRound) {
  // Made at the first call and never destroyed, so that no destructor runs for it while the
  // program shuts down.
  static const std::shared_ptr<Sprite>& round = *new auto(RoundSprite());
  const Ref<Image> image = Add(parent, name)->AddComponent<Image>();
  image->SetColor(color);
  if (isRound) image->SetSprite(round);
  image->SetKind(ImageKind::Sliced);
  return image;
}

Ref<Label> AddLabel(const Widget& parent, const Text& text, int32_t size, TextAnchor alignment) {
  const Ref<Label> label = Add(parent, "Text")->AddComponent<Label>();
  label->SetFontSize(size);
  label->SetAlignment(alignment);
  label->SetColor(Colors::kText);
  label->SetText(text);
  return label;
}

Ref<Button> AddButton(const Widget& parent, const Text& name, const Text& caption, Action<> onClick,
                      const Color& color) {
  const Widget object = AddBox(parent, name, color)->Owner();
  AddLabel(object, caption, 22, TextAnchor::MiddleCenter);
  const Ref<Button> button = object->AddComponent<Button>();
  button->onClick->AddListener(std::move(onClick));
  return button;
}

void AddHeading(const Widget& parent, const Text& text) {
  const Ref<Label> label = AddLabel(parent, text, 20, TextAnchor::LowerLeft);
  label->SetColor(Colors::kFaint);
  Size(label->Owner(), 0, 40);
}

Widget AddFlow(const Widget& parent, const Text& name) {
  Widget object = Add(parent, name);
  object->AddComponent<FlowLayout>()->spacing = kGap;
  return object;
}

void DestroyChildren(const Widget& object) {
  // Going from the last to the first keeps the remaining indexes valid, whether or not a child
  // leaves its parent at once.
  for (int32_t i = object->ChildCount(); i-- > 0;) {
    const Widget child = object->GetChild(i);
    if (child) child->SetActive(false);  // at once, so that it takes no more room
    Destroy(child);
  }
}

}  // namespace Lumora::Nimbra::Debugging::Widgets
