/*
 * Keeps a mesh in OpenGL buffers and draws parts of it. `Fill` uploads the attributes and notes
 * where each begins; `BeginAt` uses these notes to shift all of them to another first vertex, and
 * `Draw` calls it when a part asks for one. `Draw` does nothing before the first `Fill` with
 * indices.
 */
#include "engine/gpu/mesh_storage.h"

namespace Engine::Gpu {
namespace {
constexpr GLuint kLocations = 8;  // of attributes in shaders
}

MeshStorage::~MeshStorage() {
  if (_array == 0) return;
  glDeleteVertexArrays(1, &_array);
  glDeleteBuffers(2, _buffers);
}

void MeshStorage::Fill(std::span<const Attribute> attributes, std::optional<std::span<const uint32_t>> indices,
                       bool isDynamic) {
  Start();
  if (_array == 0) {
    glGenVertexArrays(1, &_array);
    glGenBuffers(2, _buffers);
  }
  glBindVertexArray(_array);
  // An earlier fill may have had attributes that this one lacks, and they would still be read.
  for (GLuint location = 0; location < kLocations; ++location) glDisableVertexAttribArray(location);
  const GLenum use = isDynamic ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;

  size_t size = 0;
  for (const Attribute& attribute : attributes) size += attribute.values.size_bytes();
  _memory.Set(size);
  glBindBuffer(GL_ARRAY_BUFFER, _buffers[0]);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(size), nullptr, use);  // new memory, so nobody waits
  _runs.clear();
  GLintptr offset = 0;
  for (GLuint i = 0; i < attributes.size(); ++i) {
    const auto& [location, parts, values] = attributes[i];
    const auto bytes = static_cast<GLsizeiptr>(values.size_bytes());
    glBufferSubData(GL_ARRAY_BUFFER, offset, bytes, values.data());
    glEnableVertexAttribArray(location);
    glVertexAttribFormat(location, parts, GL_FLOAT, GL_FALSE, 0);
    // The binding has the number of the run, not of the location, and `BeginAt` counts on that.
    glVertexAttribBinding(location, i);
    _runs.push_back({offset, parts * GLsizei{sizeof(float)}});
    offset += bytes;
  }
  BeginAt(0);
  if (!indices) return;
  _indexCount = static_cast<int32_t>(indices->size());
  // The vertex array remembers this binding, so `Draw` needs to bind only the array.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _buffers[1]);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices->size_bytes()), indices->data(), use);
}

/// Makes a vertex the first one. Not every device can add a number to the indices.
void MeshStorage::BeginAt(int32_t vertex) const {
  // The vertex array has to be bound already. A run at 1200 with a stride of 12 begins at 1320 for
  // vertex 10.
  _firstVertex = vertex;
  for (GLuint i = 0; i < _runs.size(); ++i) {
    const auto& [offset, stride] = _runs[i];
    glBindVertexBuffer(i, _buffers[0], offset + GLintptr{vertex} * stride, stride);
  }
}

void MeshStorage::Draw(const SubMesh& part, int32_t instances) const {
  if (_array == 0 || part.indexCount <= 0 || part.indexStart + part.indexCount > _indexCount) return;
  // Looked up by the topology's number, so the order has to follow `MeshTopology`.
  static constexpr GLenum kModes[] = {GL_TRIANGLES, GL_LINES, GL_LINE_STRIP, GL_POINTS};
  glBindVertexArray(_array);
  glVertexAttrib4f(3, 1, 1, 1, 1);  // a mesh without colours is white
  // With an index buffer bound, OpenGL takes this pointer as an offset in bytes: index 6 is at 24.
  const auto* first = reinterpret_cast<const void*>(static_cast<uintptr_t>(part.indexStart) * sizeof(uint32_t));
  if (part.baseVertex != _firstVertex) BeginAt(part.baseVertex);
  glDrawElementsInstanced(
      kModes[static_cast<size_t>(part.topology)], part.indexCount, GL_UNSIGNED_INT, first, instances);
}

}  // namespace Engine::Gpu
