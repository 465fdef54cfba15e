#pragma once

#include "engine/ui/graphic.h"

namespace App::Common {

/// Draws a half or a quarter of an image and mirrors it to fill the rest, so that symmetric pictures need less room. Of a
/// tiled image, every second tile is mirrored instead.
class Mirror : public Engine::Component, public Engine::IGeometryModifier {
  REFLECT()
 public:
  enum class MirrorType {
    Horizontal,  ///< The picture is the left half.
    Vertical,    ///< The lower half.
    Quarter      ///< The lower left quarter.
  };

  PROPERTY MirrorType mirrorType() const { return m_MirrorType; }
  void SetmirrorType(MirrorType type);
  void SetNativeSize();  ///< Gives the rectangle the size of the whole mirrored picture.
  void Modify(const std::shared_ptr<Engine::UiGeometry>& geometry) override;

 protected:
  void OnEnable() override { MarkDirty(); }
  void OnDisable() override { MarkDirty(); }

 private:
  HIDDEN void MarkDirty() const;

  MARK(Stored) MirrorType m_MirrorType = MirrorType::Horizontal;
};

}  // namespace App::Common
