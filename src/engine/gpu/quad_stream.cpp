#include "engine/gpu/quad_stream.h"

#include <cstddef>

#include "engine/gpu/device.h"

namespace Engine::Gpu {
namespace {

constexpr size_t kQuadsAtOnce = 1 << 14;

/// The two triangles of each quad. All streams share them.
GLuint QuadIndices() {
  static const GLuint shared = [] {
    std::vector<uint16_t> indices;
    indices.reserve(kQuadsAtOnce * 6);
    for (size_t quad = 0; quad < kQuadsAtOnce; ++quad) {
      for (size_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<uint16_t>(quad * 4 + corner));
    }
    GLuint name = 0;
    glCreateBuffers(1, &name);
    glNamedBufferStorage(name, static_cast<GLsizeiptr>(indices.size() * sizeof(uint16_t)), indices.data(), 0);
    return name;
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
  if (_array == 0) {
    glCreateVertexArrays(1, &_array);
    glCreateBuffers(1, &_buffer);
    glVertexArrayVertexBuffer(_array, 0, _buffer, 0, sizeof(Vertex));
    glVertexArrayElementBuffer(_array, QuadIndices());
    auto add = [this](GLuint location, GLint parts, GLenum type, GLboolean isNormal, size_t offset) {
      glEnableVertexArrayAttrib(_array, location);
      glVertexArrayAttribFormat(_array, location, parts, type, isNormal, static_cast<GLuint>(offset));
      glVertexArrayAttribBinding(_array, location, 0);
    };
    add(0, 3, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
    add(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
    add(4, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
    add(5, 1, GL_FLOAT, GL_FALSE, offsetof(Vertex, slot));
  }
  const size_t size = _vertices.size() * sizeof(Vertex);
  // A new store each time: the device may still read the last one.
  glNamedBufferData(_buffer, static_cast<GLsizeiptr>(size), _vertices.data(), GL_STREAM_DRAW);
  glBindVertexArray(_array);
}

void QuadStream::Draw() {
  if (_vertices.empty()) return;
  Send();
  const size_t quads = _vertices.size() / 4;
  for (size_t first = 0; first < quads; first += kQuadsAtOnce) {
    const size_t count = std::min(quads - first, kQuadsAtOnce);
    glDrawElementsBaseVertex(
        GL_TRIANGLES, static_cast<GLsizei>(count * 6), GL_UNSIGNED_SHORT, nullptr, static_cast<GLint>(first * 4));
  }
}

void QuadStream::DrawTrianglesAgain(int32_t first, int32_t count) const {
  if (_array == 0 || count <= 0) return;
  glBindVertexArray(_array);
  glDrawArrays(GL_TRIANGLES, first, count);
}

}  // namespace Engine::Gpu
