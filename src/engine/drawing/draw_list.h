#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"

namespace Engine {

/// What one camera draws: the renderers that it sees, each material by itself, in drawing order.
class DrawList {
 public:
  static std::vector<Renderer*>& Renderers();  ///< All that are enabled, in any order.

  /// Those within the view and on the camera's layers. Tells their receivers, before anything is drawn.
  explicit DrawList(Camera& camera);

  enum class Part { Opaque, Transparent };
  void Draw(Part part) const;
  bool IsEmpty() const { return _items.empty(); }

  /// After a frame's drawing: who was seen, and who isn't any more.
  static void EndFrame();

 private:
  struct Item {
    Renderer* renderer;
    Ref<Renderer> watch;                       // a receiver or another camera may destroy it meanwhile
    std::shared_ptr<const Material> material;  // a receiver may put another one in its place
    int32_t index;
    int32_t order;
    int32_t queue;
    float distance;
  };
  std::vector<Item> _items;
};

}  // namespace Engine
