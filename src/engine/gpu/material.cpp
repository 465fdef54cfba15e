/*
 * Holds a shader together with the values, keywords and queue that one material sets for it.
 * Setters write rows of floats, textures and buffers into a property block; getters look there
 * first, and those for numbers then fall back on what the shader declares. Values read from a file
 * wait under their names until `OnLoad` moves them into the same block. A texture's scale and
 * offset share one vector, so changing one half reads and rewrites the other.
 */
#include "engine/gpu/material.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/shader_source.h"

namespace Engine {
namespace {

/// The property that says where a texture lies: its scale, then its offset.
int32_t PlaceIdOf(int32_t texture) {
  // Remembers the id so that the name is put together only once per texture: "_MainTex" leads to
  // "_MainTex_ST". The map is never destroyed, so it can still be used while the program shuts
  // down.
  static auto& ids = *new std::unordered_map<int32_t, int32_t>();
  const auto [entry, isNew] = ids.try_emplace(texture);
  if (isNew) entry->second = Shader::PropertyId(Shader::PropertyName(texture).String() + "_ST");
  return entry->second;
}

// The span points into `value` and doesn't own it. A temporary lasts until the end of the full
// expression, so pass the result on at once and don't store it.
template <class T>
std::span<const float> Lanes(const T& value) {
  return {reinterpret_cast<const float*>(&value), sizeof(T) / sizeof(float)};
}

}  // namespace

// The null pointer has its type spelled out because a bare `nullptr` would fit the constructor for
// a shader and the one for a material.
Material::Material() : Material(std::shared_ptr<Shader>()) {}
Material::Material(std::shared_ptr<Shader> shader)
    : _shader(std::move(shader)), _properties(std::make_unique<Gpu::PropertyBlock>()) {}
// The delegated constructor makes an empty block first, which is then filled from the original.
// Both materials share the shader, but later changes to the values of one don't reach the other.
Material::Material(const std::shared_ptr<Material>& original) : Material(std::shared_ptr<Shader>()) {
  if (!original) throw ArgumentNullException("original");
  SetName(original->Name());
  enableInstancing = original->enableInstancing;
  _shader = original->_shader;
  _renderQueue = original->_renderQueue;
  _keywords = original->_keywords;
  *_properties = *original->_properties;
}
Material::~Material() = default;

void Material::OnLoad() {
  // `std::exchange` empties each field as it is read, so a second call doesn't put loaded values
  // over those set since.
  if (!_shaderName.IsEmpty()) _shader = Shader::Find(std::exchange(_shaderName, nullptr));
  for (const auto& [name, texture] : std::exchange(_textures, {})) SetTexture(name, texture);
  for (const auto& [name, color] : std::exchange(_colors, {})) SetColor(name, color);
  for (const auto& [name, vector] : std::exchange(_vectors, {})) SetVector(name, vector);
  for (const auto& [name, number] : std::exchange(_floats, {})) SetFloat(name, number);
  // Comes last because it needs the shader found above, and is skipped while the device hasn't
  // started.
  if (_shader && Gpu::IsStarted()) _shader->Source().Drawn().Prepare(_keywords);
}

void Material::SetShader(std::shared_ptr<Shader> shader) { _shader = std::move(shader); }
int32_t Material::RenderQueue() const {
  // A negative queue means "as the shader says", so setting -1 undoes an earlier choice. Without a
  // shader it is 2000.
  return _renderQueue >= 0 ? _renderQueue : _shader ? _shader->Source().queue : 2000;
}
void Material::SetRenderQueue(int32_t queue) { _renderQueue = queue; }

void Material::EnableKeyword(const Text& keyword) {
  // Keeps the list free of repeats, whereas `SetKeywords` takes over its list as it is.
  // `DisableKeyword` removes every copy.
  if (!IsKeywordEnabled(keyword)) _keywords.push_back(keyword);
}
void Material::DisableKeyword(const Text& keyword) { std::erase(_keywords, keyword); }
bool Material::IsKeywordEnabled(std::string_view keyword) const {
  return std::ranges::any_of(_keywords, [&](const Text& enabled) { return enabled == keyword; });
}
Array<Text> Material::Keywords() const { return Array<Text>(std::span(_keywords)); }
void Material::SetKeywords(const Array<Text>& keywords) { _keywords.assign(keywords.begin(), keywords.end()); }

bool Material::HasProperty(int32_t id) const {
  // True for a property that the shader declares even if nothing was set, and for a value set here
  // that the shader doesn't know.
  return (_shader && _shader->Source().FindProperty(id)) || _properties->FindRaw(id) || _properties->FindTexture(id) ||
         _properties->FindBuffer(id);
}

template <class T>
T Material::Get(int32_t id) const {
  T value{};
  const std::vector<float>* set = _properties->FindRaw(id);
  // The material's own value comes first, then the shader's declared one, then `T{}`. The shader
  // isn't searched when the first exists.
  const auto* declared = set || !_shader ? nullptr : _shader->Source().FindProperty(id);
  const std::vector<float> none;
  const std::vector<float>& lanes = set ? *set : declared ? declared->value : none;
  // Copies no more lanes than both sides have: a float takes the first of four, and a colour set
  // from fewer lanes keeps the rest of `T{}`.
  std::copy_n(lanes.begin(), std::min(lanes.size(), sizeof(T) / sizeof(float)), reinterpret_cast<float*>(&value));
  return value;
}

float Material::GetFloat(int32_t id) const { return Get<float>(id); }
// `SetInt` stores a float, so the fraction is cut off here.
int32_t Material::GetInt(int32_t id) const { return Numbers::Truncate(Get<float>(id)); }
Color Material::GetColor(int32_t id) const { return Get<Color>(id); }
Vector4 Material::GetVector(int32_t id) const { return Get<Vector4>(id); }
Matrix4x4 Material::GetMatrix(int32_t id) const { return Get<Matrix4x4>(id); }
std::shared_ptr<Texture> Material::GetTexture(int32_t id) const {
  const auto* texture = _properties->FindTexture(id);
  return texture ? *texture : nullptr;
}

void Material::SetFloat(int32_t id, float value) { _properties->SetRaw(id, Lanes(Vector4{value})); }
void Material::SetInt(int32_t id, int32_t value) { SetFloat(id, static_cast<float>(value)); }
void Material::SetColor(int32_t id, const Color& value) { _properties->SetRaw(id, Lanes(value)); }
void Material::SetVector(int32_t id, const Vector4& value) { _properties->SetRaw(id, Lanes(value)); }
void Material::SetMatrix(int32_t id, const Matrix4x4& value) { _properties->SetRaw(id, Lanes(value)); }
void Material::SetTexture(int32_t id, std::shared_ptr<Texture> value) { _properties->SetTexture(id, std::move(value)); }

Vector2 Material::GetTextureScale(int32_t id) const {
  // Without this check an unset scale could come out as 0 and shrink the texture's coordinates to
  // a single point. The offset needs no such check.
  if (!_properties->FindRaw(PlaceIdOf(id))) return {1, 1};
  const Vector4 place = GetVector(PlaceIdOf(id));
  return {place.x, place.y};
}
Vector2 Material::GetTextureOffset(int32_t id) const {
  const Vector4 place = GetVector(PlaceIdOf(id));
  return {place.z, place.w};
}
void Material::SetTextureScale(int32_t id, const Vector2& scale) {
  const Vector2 offset = GetTextureOffset(id);
  SetVector(PlaceIdOf(id), {scale.x, scale.y, offset.x, offset.y});
}
void Material::SetTextureOffset(int32_t id, const Vector2& offset) {
  // Read through `GetTextureScale` so that a fresh material gets a scale of 1: an offset of (0.5,
  // 0) is stored as (1, 1, 0.5, 0).
  const Vector2 scale = GetTextureScale(id);
  SetVector(PlaceIdOf(id), {scale.x, scale.y, offset.x, offset.y});
}

void Material::SetFloats(int32_t id, const Array<float>& values) {
  // Three values make 12 floats, with the values at 0, 4 and 8 and zeros between them.
  std::vector<float> rows(values.Length() * 4);  // each has a row of its own
  for (size_t i = 0; i < values.Length(); ++i) rows[i * 4] = values[i];
  _properties->SetRaw(id, rows);
}
void Material::SetVectors(int32_t id, const Array<Vector4>& values) {
  // Needs no padding, as each vector already fills a row of four lanes.
  _properties->SetRaw(id, {reinterpret_cast<const float*>(values.Data()), values.Length() * 4});
}
void Material::SetColors(int32_t id, const Array<Color>& values) {
  _properties->SetRaw(id, {reinterpret_cast<const float*>(values.Data()), values.Length() * 4});
}
void Material::SetBuffer(int32_t id, const std::shared_ptr<GpuBuffer>& buffer) { _properties->SetBuffer(id, {buffer}); }
void Material::SetConstants(int32_t id, const std::shared_ptr<GpuBuffer>& buffer, int32_t offset, int32_t size) {
  // Binds a part of the buffer, where `SetBuffer` leaves offset and size at their defaults.
  _properties->SetBuffer(id, {buffer, offset, size});
}

}  // namespace Engine
