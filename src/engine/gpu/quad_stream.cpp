/*
 * Uploads the collected vertices and draws them as quads through a shared index buffer, or as
 * plain triangles. `Draw` uploads at each call and goes through the quads in batches.
 * `DrawTrianglesAgain` uploads nothing and draws from what was sent last.
 */
#include "engine/gpu/quad_stream.h"

#include <cstddef>

#include "engine/gpu/device.h"

namespace Engine::Gpu {
namespace {

// 16384 quads have 65536 vertices, as many as 16-bit indices can tell apart.
constexpr size_t kQuadsAtOnce = 1 << 14;

/// The two triangles of each quad. All streams share them.
GLuint QuadIndices() {
  static const GLuint shared = [] {
    std::vector<uint16_t> indices;
    indices.reserve(kQuadsAtOnce * 6);
    for (size_t quad = 0; quad < kQuadsAtOnce; ++quad) {
      // The second quad gets 4, 5, 6, 4, 6, 7.
      for (size_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<uint16_t>(quad * 4 + corner));
    }
    return MakeBuffer(std::as_bytes(std::span(indices)));
  }();
  return shared;
}

}  // namespace

QuadStream::~QuadStream() {
  if (_array == 0) return;
  glDeleteVertexArrays(1, &_array);
  glDeleteBuffers(1, &_buffer);
}

void QuadStream::Send() {
  Start();
  const bool isNew = _array == 0;
  if (isNew) {
    glGenVertexArrays(1, &_array);
    glGenBuffers(1, &_buffer);
  }
  glBindVertexArray(_array);
  glBindBuffer(GL_ARRAY_BUFFER, _buffer);
  // A new store each time: the device may still read the last one.
  glBufferData(
      GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_vertices.size() * sizeof(Vertex)), _vertices.data(), GL_STREAM_DRAW);
  // The vertex array remembers the formats and the index buffer, so they're set only once.
  if (isNew) {
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, QuadIndices());
    auto add = [](GLuint location, GLint parts, GLenum type, GLboolean isNormal, size_t offset) {
      glEnableVertexAttribArray(location);
      glVertexAttribFormat(location, parts, type, isNormal, static_cast<GLuint>(offset));
      glVertexAttribBinding(location, 0);
    };
    add(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
    // Normalized: a byte of 255 reaches the shader as 1.
    add(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
    add(4, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
    add(5, 1, GL_FLOAT, GL_FALSE, offsetof(Vertex, slot));
  }
  // Binds the vertices at their start, since an earlier `Draw` may have ended at a later batch.
  BeginAt(0);
}

/// Makes a vertex the first one. Not every device can add a number to the indices.
void QuadStream::BeginAt(size_t vertex) const {
  glBindVertexBuffer(0, _buffer, static_cast<GLintptr>(vertex * sizeof(Vertex)), sizeof(Vertex));
}

void QuadStream::Draw() {
  if (_vertices.empty()) return;
  Send();
  // Up to three vertices behind the last whole quad aren't drawn.
  const size_t quads = _vertices.size() / 4;
  for (size_t first = 0; first < quads; first += kQuadsAtOnce) {
    const size_t count = std::min(quads - first, kQuadsAtOnce);
    // The indices start from 0 in each batch, so the buffer has to move instead. 40000 quads make
    // batches of 16384, 16384 and 7232, which begin at the vertices 0, 65536 and 131072.
    if (first > 0) BeginAt(first * 4);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count * 6), GL_UNSIGNED_SHORT, nullptr);
  }
}

void QuadStream::DrawTrianglesAgain(int32_t first, int32_t count) const {
  // Both numbers count vertices, not triangles.
  if (_array == 0 || count <= 0) return;
  glBindVertexArray(_array);
  glDrawArrays(GL_TRIANGLES, first, count);
}

}  // namespace Engine::Gpu
