#pragma once

#include <initializer_list>
#include <vector>

#include "engine/math/color.h"
#include "engine/math/vector.h"

namespace Engine::Gpu {

/// Quads, or triangles, that change every frame: collected here and drawn in one call, with the pass that is in use.
class QuadStream {
 public:
  struct Vertex {
    Vector3 position;
    Vector2 uv;
    Color32 color;
    float slot = 0;  ///< For shaders that choose among several textures: "inUv1.x".
  };
  QuadStream() = default;
  QuadStream(const QuadStream&) = delete;
  ~QuadStream();

  void Add(std::initializer_list<Vertex> corners) { _vertices.insert(_vertices.end(), corners); }
  std::vector<Vertex>& Vertices() { return _vertices; }
  bool IsEmpty() const { return _vertices.empty(); }
  void Clear() { _vertices.clear(); }

  void Draw();  ///< Four vertices a quad, in order around it.
  /// For content that rarely changes: it is sent once, and drawn in parts.
  void SendTriangles() { Send(); }
  void DrawTrianglesAgain(int32_t first, int32_t count) const;

 private:
  void Send();
  void BeginAt(size_t vertex) const;

  std::vector<Vertex> _vertices;
  uint32_t _array = 0;
  uint32_t _buffer = 0;
};

}  // namespace Engine::Gpu
