#pragma once

#include <vector>

#include "engine/drawing/renderer.h"
#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/scene/layers.h"
#include "engine/ui/canvas.h"

namespace Vantor {

using Attributes = Engine::Dictionary<Engine::Text, Engine::Value>;

/// A camera as it stands during one dump.
class Eye {
 public:
  Eye() = default;  ///< Stands for no camera: it sees everything at 0, 0.
  explicit Eye(const Engine::Ref<Engine::Camera>& camera);
  bool Renders(int32_t layer) const { return Engine::HasLayer(_layers, layer); }
  /// Where a point of the world is seen, in pixels from the upper left corner of the screen.
  Engine::Vector2 WorldToGUIPoint(const Engine::Vector3& point) const;

 private:
  Engine::Matrix4x4 _projection;
  Engine::Rect _pixels;
  float _screenHeight = 0;
  int32_t _layers = 0;
};

struct Eyes {
  std::optional<Eye> main;
  std::vector<Eye> others;
};

class AbstractNode;
using Nodes = std::vector<std::unique_ptr<AbstractNode>>;

/// Something that a dump describes.
class AbstractNode {
 public:
  virtual ~AbstractNode() = default;
  virtual Nodes GetChildren(const Eyes& eyes) const = 0;
  virtual Attributes EnumerateAttrs() const = 0;
  virtual Engine::Value GetAttr(std::string_view name) const;  ///< None for an unknown name.
};

/// Stands above the root objects of all scenes.
class RootNode : public AbstractNode {
 public:
  Nodes GetChildren(const Eyes& eyes) const override;
  Attributes EnumerateAttrs() const override;
};

class SceneObjectNode : public AbstractNode {
 public:
  /// Gives none when no camera renders the object, unless `forceKeep` is set. `canvas` is the root canvas above the
  /// object, if there is one.
  static std::unique_ptr<SceneObjectNode> TryCreate(const std::shared_ptr<Engine::SceneObject>& object,
                                                    const Eyes& eyes, bool forceKeep,
                                                    const Engine::Ref<Engine::Canvas>& canvas = nullptr);
  Nodes GetChildren(const Eyes& eyes) const override;
  Attributes EnumerateAttrs() const override;
  Engine::Value GetAttr(std::string_view name) const override;  ///< Knows "childCount", too.

  /// Writes into the object's input field. Returns false when it has none.
  static bool SetText(const Engine::Ref<Engine::SceneObject>& object, const Engine::Text& text);

 private:
  /// What one camera sees of the object, in pixels from the upper left corner of the screen.
  struct View {
    const Eye* eye;
    Engine::Rect rect;
    Engine::Vector2 point;
  };

  SceneObjectNode(std::shared_ptr<Engine::SceneObject> object, const std::vector<const Eye*>& eyes,
                  const Engine::Ref<Engine::Canvas>& canvas);
  bool IsVisible() const;
  Engine::Rect GetObjectScreenRect(const Eye& eye) const;
  Engine::Vector2 GetObjectScreenPostion(const Eye& eye) const;
  Engine::Vector2 Position(const View& view) const;
  Engine::Vector2 Size(const View& view) const;
  Engine::Vector2 AnchorPoint() const;
  /// Flat: x1, y1, x2, y2.
  Engine::Array<float> ForOtherViews(Engine::Vector2 (SceneObjectNode::*measure)(const View&) const) const;

  std::shared_ptr<Engine::SceneObject> _object;
  Engine::Ref<Engine::Renderer> _renderer;
  Engine::Ref<Engine::UiTransform> _rectangle;
  Engine::Ref<Engine::Canvas> _canvas;
  Engine::Ref<Engine::Collider> _collider;
  Engine::Ref<Engine::Collider2D> _collider2D;
  std::vector<View> _views;  // the primary camera's first
};

}  // namespace Vantor
