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
    glCreateVertexArrays(1, &_array);
    glCreateBuffers(2, _buffers);
  }
  for (GLuint location = 0; location < kLocations; ++location) glDisableVertexArrayAttrib(_array, location);
  const GLenum use = isDynamic ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;

  size_t size = 0;
  for (const Attribute& attribute : attributes) size += attribute.values.size_bytes();
  _memory.Set(size);
  glNamedBufferData(_buffers[0], static_cast<GLsizeiptr>(size), nullptr, use);  // new memory, so nobody waits
  GLintptr offset = 0;
  for (GLuint i = 0; i < attributes.size(); ++i) {
    const auto& [location, parts, values] = attributes[i];
    const auto bytes = static_cast<GLsizeiptr>(values.size_bytes());
    glNamedBufferSubData(_buffers[0], offset, bytes, values.data());
    glVertexArrayVertexBuffer(_array, i, _buffers[0], offset, parts * GLsizei{sizeof(float)});
    glEnableVertexArrayAttrib(_array, location);
    glVertexArrayAttribFormat(_array, location, parts, GL_FLOAT, GL_FALSE, 0);
    glVertexArrayAttribBinding(_array, location, i);
    offset += bytes;
  }
  if (!indices) return;
  _indexCount = static_cast<int32_t>(indices->size());
  glNamedBufferData(_buffers[1], static_cast<GLsizeiptr>(indices->size_bytes()), indices->data(), use);
  glVertexArrayElementBuffer(_array, _buffers[1]);
}

void MeshStorage::Draw(const SubMesh& part, int32_t instances) const {
  if (_array == 0 || part.indexCount <= 0 || part.indexStart + part.indexCount > _indexCount) return;
  static constexpr GLenum kModes[] = {GL_TRIANGLES, GL_LINES, GL_LINE_STRIP, GL_POINTS};
  glBindVertexArray(_array);
  glVertexAttrib4f(3, 1, 1, 1, 1);  // a mesh without colours is white
  const auto* first = reinterpret_cast<const void*>(static_cast<uintptr_t>(part.indexStart) * sizeof(uint32_t));
  glDrawElementsInstancedBaseVertex(
      kModes[static_cast<size_t>(part.topology)], part.indexCount, GL_UNSIGNED_INT, first, instances, part.baseVertex);
}

}  // namespace Engine::Gpu
