/*
 * Puts loaded content below a container and sizes it. Pictures get a new object with a widget,
 * prefabs are copied, and a video's display is moved over and fitted later, when its size is
 * known. All of them take their size times `sizeScale` to `ApplyFillMode`, which sets size,
 * anchors and pivot according to the fill mode.
 */
#include "host/assets/loaders/loader_util.h"

#include "engine/ui/layout.h"
#include "host/services/sys/device.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;

namespace {

constexpr Vector2 kMiddle{0.5f, 0.5f};

// Stands in for missing options, so callers can read fill mode, scale and alignment without a null
// test.
const LoaderUtil::LoadOptions& OrDefaults(const LoaderUtil::LoadOptionsPtr& options) {
  static const LoaderUtil::LoadOptions defaults;
  return options ? *options : defaults;
}

// Each axis is scaled by itself: 200 by 100 with a `sizeScale` of (0.5, 2) becomes 100 by 200.
Vector2 Scaled(const Vector2& size, const LoaderUtil::LoadOptionsPtr& options) {
  return Vector2::Multiply(size, OrDefaults(options).sizeScale);
}

template <class Widget>
Ref<Widget> AddWidget(Text name, const Ref<Transform>& container, const Vector2& size,
                      const LoaderUtil::LoadOptionsPtr& options) {
  const Ref<SceneObject> shown = SceneObject::Create(std::move(name));
  shown->SetParent(container->Owner(), false);
  const Ref<UiTransform> rectangle = shown->AddComponent<UiTransform>();
  const LoaderUtil::LoadOptions& chosen = OrDefaults(options);
  LoaderUtil::ApplyFillMode(container, rectangle, chosen.fillMode, Scaled(size, options), options);
  const Ref<Widget> widget = shown->AddComponent<Widget>();
  widget->SetMaskable(chosen.imageMaskable);
  widget->raycastTarget = chosen.imageRaycastTarget;
  return widget;
}

/// The size that covers the container (`Fill`) or stays inside it (`Fit`).
Vector2 InProportion(const Vector2& content, const Vector2& room, bool covers) {
  // `ApplyFillMode` calls this only for content with a positive width and height, so the content's
  // aspect is finite and above zero.
  const float aspect = content.x / content.y, roomAspect = room.x / room.y;
  // Content of 200 by 100 in a room of 100 by 100 has the aspects 2 and 1. `Fill` takes the room's
  // height and gives 200 by 100, which sticks out by 50 on the left and right. `Fit` takes the
  // room's width and gives 100 by 50.
  const bool takesHeight = covers ? aspect >= roomAspect : aspect <= roomAspect;
  return takesHeight ? Vector2{aspect * room.y, room.y} : Vector2{room.x, room.x / aspect};
}

Vector2 VideoSize(const Ref<Transform>& container, const MediaPlayer& player, const LoaderUtil::VideoOptions* video) {
  // A predefined size goes before the container's, and that before the video's own. One coordinate
  // other than zero is enough to make it count.
  if (video && video->predefinedSize != Vector2Int()) {
    return {static_cast<float>(video->predefinedSize.x), static_cast<float>(video->predefinedSize.y)};
  }
  const Ref<UiTransform> room = container.As<UiTransform>();
  if (video && video->useParentSize && room) return room->SizeDelta();
  return {static_cast<float>(player.Width()), static_cast<float>(player.Height())};
}

}  // namespace

Ref<SceneObject> LoaderUtil::LoadIntoContainer(const Ref<Transform>& container, const std::shared_ptr<Texture>& tex,
                                               const LoadOptionsPtr& options) {
  if (!container) throw ArgumentNullException("container");
  if (!tex) throw ArgumentNullException("tex");
  const Vector2 size{static_cast<float>(tex->Width()), static_cast<float>(tex->Height())};
  const Ref<RawImage> image = AddWidget<RawImage>("LoadedTexture", container, size, options);
  image->SetTexture(tex);
  return image->Owner();
}

Ref<SceneObject> LoaderUtil::LoadIntoContainer(const Ref<Transform>& container, const std::shared_ptr<Sprite>& sprite,
                                               const LoadOptionsPtr& options) {
  if (!container) throw ArgumentNullException("container");
  if (!sprite) throw ArgumentNullException("sprite");
  const Vector2 size{sprite->GetRect().width, sprite->GetRect().height};
  const Ref<Image> image = AddWidget<Image>("LoadedSprite", container, size, options);
  image->SetSprite(sprite);
  return image->Owner();
}

Ref<SceneObject> LoaderUtil::LoadIntoContainer(const Ref<Transform>& container, const Ref<SceneObject>& prefab,
                                               bool isUI, const LoadOptionsPtr& options) {
  if (!container) throw ArgumentNullException("container");
  if (!prefab) throw ArgumentNullException("prefab");
  const Ref<SceneObject> copy = prefab->Copy(container->Owner());
  // A copy that isn't for the UI, or has no rectangle, is returned as it was copied, without any
  // fitting.
  const Ref<UiTransform> rectangle = isUI ? copy->GetTransform().As<UiTransform>() : nullptr;
  if (!rectangle) return copy;
  Vector2 size = Layout::PreferredSize(rectangle);
  // The rectangle's own size steps in only if neither preferred side is positive. A preferred size
  // of (120, 0) is kept, and `Fill` and `Fit` then leave the rectangle's size alone for want of
  // proportions.
  if (size.x <= 0 && size.y <= 0) size = rectangle->SizeDelta();
  ApplyFillMode(container, rectangle, OrDefaults(options).fillMode, Scaled(size, options), options);
  return copy;
}

Ref<SceneObject> LoaderUtil::LoadIntoContainer(const Ref<Transform>& container, const Ref<MediaDisplay>& display,
                                               const LoadOptionsPtr& options) {
  if (!container) throw ArgumentNullException("container");
  if (!display) throw ArgumentNullException("display");
  // Unlike the other overloads, this one reads the options directly, also in the handler below, so
  // there are no defaults to fall back on.
  if (!options) throw ArgumentNullException("options");
  const Ref<MediaPlayer> player = display->Player();
  display->Owner()->SetParent(container->Owner(), false);
  display->SetScaleMode(GetScaleMode(options->fillMode));
  // Without video options the video is silent and loops.
  player->volume = options->videoOptions ? options->videoOptions->volume : 0;
  player->loop = !options->videoOptions || options->videoOptions->loop;
  // The handler runs long after this method has returned. It shares the options, so changes made
  // to them before the metadata arrives still count, and it tests container and display because
  // either may be gone by then.
  player->Happened += [container, display, options](Ref<MediaPlayer> video, MediaEvent event, MediaError) {
    if (event == MediaEvent::MetaDataReady && container && display) {
      const Vector2 size = Scaled(VideoSize(container, *video, options->videoOptions.get()), options);
      // Set directly as well, because `ApplyFillMode` does nothing in a container without a
      // rectangle.
      display->GetRectangle()->SetSizeDelta(size);
      ApplyFillMode(container, display->GetTransform(), options->fillMode, size, options);
    } else if (event == MediaEvent::FirstFrameReady && Pivra::Device::Overall() != Pivra::Sys::PerfLevel::Poor) {
      video->Play();
    }
  };
  return display->Owner();
}

MediaScaleMode LoaderUtil::GetScaleMode(FillMode fillMode) {
  if (fillMode == FillMode::Fill) return MediaScaleMode::ScaleAndCrop;
  // `Stretch`, `Center` and `Align` all stretch the video to its rectangle, whose size
  // `ApplyFillMode` has chosen.
  return fillMode == FillMode::Fit ? MediaScaleMode::ScaleToFit : MediaScaleMode::StretchToFill;
}

void LoaderUtil::ApplyFillMode(const Ref<Transform>& container, const Ref<Transform>& rectTrans, FillMode fillMode,
                               const Vector2& size, const LoadOptionsPtr& options) {
  const Ref<UiTransform> room = container.As<UiTransform>(), content = rectTrans.As<UiTransform>();
  if (!room || !content) return;
  switch (fillMode) {
    case FillMode::Fill:
    case FillMode::Fit: {
      // Content without a width or height has no proportions, and keeps the size that its rectangle has.
      const bool hasProportions = size.x > 0 && size.y > 0;
      const Vector2 fitted =
          hasProportions ? InProportion(size, room->SizeDelta(), fillMode == FillMode::Fill) : content->SizeDelta();
      // Only the size differs between these modes. Going through `Center` makes content that is
      // too long stick out evenly.
      ApplyFillMode(container, rectTrans, FillMode::Center, fitted, options);
      break;
    }
    case FillMode::Center:
      content->SetSizeDelta(size);
      content->SetAnchors(kMiddle, kMiddle);
      content->SetPivot(kMiddle);
      break;
    case FillMode::Stretch:
      // With the anchors in opposite corners of the container, the size delta is the difference
      // from the container's size, so zero makes both equal. The `size` argument plays no part
      // here.
      content->SetAnchors({0, 0}, {1, 1});
      content->SetSizeDelta({0, 0});
      content->SetPivot(kMiddle);
      break;
    case FillMode::Align: {
      // The same point serves as anchor and pivot, so content and container meet at it: with (1,
      // 1) their upper right corners coincide, and with (0.5, 0.5) their middles do.
      const Vector2 place = OrDefaults(options).alignValue;
      content->SetAnchors(place, place);
      content->SetPivot(place);
      content->SetAnchoredPosition({0, 0});
      content->SetSizeDelta(size);
      break;
    }
  }
}

}  // namespace Lumora::Nimbra::Loaders
