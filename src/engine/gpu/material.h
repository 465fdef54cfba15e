#pragma once

#include "engine/content/data_asset.h"
#include "engine/core/dictionary.h"
#include "engine/gpu/gpu_buffer.h"
#include "engine/gpu/shader.h"
#include "engine/gpu/texture.h"
#include "engine/math/matrix.h"
#include "engine/math/vector.h"

namespace Engine {

namespace Gpu {
class PropertyBlock;
}

/// A shader together with the values that it reads. A property is named by its text, or by the id that
/// `Shader::PropertyId` gives for it.
///
///     auto glow = std::make_shared<Material>(Shader::Find("Sprites/Default"));
///     glow->SetColor("_Color", {1, 0.5f, 0, 1});
///
/// Reading a property that was never set gives the shader's default, or zero.
///
/// A file that ends in `.asset` can hold a material:
///
///     {"type": "Material", "shader": "Standard", "textures": {"_MainTex": "fox/fur.png"}, "colors": {"_Color": "red"}}
class Material : public DataAsset {
  REFLECT()
 public:
  Material();
  explicit Material(std::shared_ptr<Shader> shader);  ///< A material without a shader draws nothing.
  explicit Material(const std::shared_ptr<Material>& original);
  ~Material() override;

  PROPERTY const std::shared_ptr<Shader>& GetShader() const { return _shader; }
  void SetShader(std::shared_ptr<Shader> shader);
  /// The material's place in the drawing order, which is the shader's unless it was set. Up to 2500 counts as opaque.
  PROPERTY int32_t RenderQueue() const;
  void SetRenderQueue(int32_t queue);  ///< Pass -1 to go back to the shader's own queue.
  PROPERTY bool enableInstancing = false;

  void EnableKeyword(const Text& keyword);
  void DisableKeyword(const Text& keyword);
  bool IsKeywordEnabled(std::string_view keyword) const;
  PROPERTY Array<Text> Keywords() const;
  void SetKeywords(const Array<Text>& keywords);

  PROPERTY std::shared_ptr<Texture> MainTexture() const { return GetTexture("_MainTex"); }
  void SetMainTexture(std::shared_ptr<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }
  PROPERTY Color MainColor() const { return GetColor("_Color"); }
  void SetMainColor(const Color& color) { SetColor("_Color", color); }

  /// Whether the shader declares the property or somebody has set it.
  bool HasProperty(int32_t id) const;
  bool HasProperty(std::string_view name) const { return HasProperty(Shader::PropertyId(name)); }

  float GetFloat(int32_t id) const;
  int32_t GetInt(int32_t id) const;
  Color GetColor(int32_t id) const;
  Vector4 GetVector(int32_t id) const;
  Matrix4x4 GetMatrix(int32_t id) const;
  std::shared_ptr<Texture> GetTexture(int32_t id) const;
  Vector2 GetTextureScale(int32_t id) const;
  Vector2 GetTextureOffset(int32_t id) const;
  void SetFloat(int32_t id, float value);
  void SetInt(int32_t id, int32_t value);
  void SetColor(int32_t id, const Color& value);
  void SetVector(int32_t id, const Vector4& value);
  void SetMatrix(int32_t id, const Matrix4x4& value);
  void SetTexture(int32_t id, std::shared_ptr<Texture> value);
  void SetTextureScale(int32_t id, const Vector2& scale);
  void SetTextureOffset(int32_t id, const Vector2& offset);
  void SetFloats(int32_t id, const Array<float>& values);
  void SetVectors(int32_t id, const Array<Vector4>& values);
  void SetColors(int32_t id, const Array<Color>& values);
  void SetBuffer(int32_t id, const std::shared_ptr<GpuBuffer>& buffer);
  /// Gives the shader `size` bytes of the buffer, from `offset` on, as a block of constants.
  void SetConstants(int32_t id, const std::shared_ptr<GpuBuffer>& buffer, int32_t offset, int32_t size);

  // The same by name.
  float GetFloat(std::string_view name) const { return GetFloat(Shader::PropertyId(name)); }
  int32_t GetInt(std::string_view name) const { return GetInt(Shader::PropertyId(name)); }
  Color GetColor(std::string_view name) const { return GetColor(Shader::PropertyId(name)); }
  Vector4 GetVector(std::string_view name) const { return GetVector(Shader::PropertyId(name)); }
  std::shared_ptr<Texture> GetTexture(std::string_view name) const { return GetTexture(Shader::PropertyId(name)); }
  Vector2 GetTextureScale(std::string_view name) const { return GetTextureScale(Shader::PropertyId(name)); }
  Vector2 GetTextureOffset(std::string_view name) const { return GetTextureOffset(Shader::PropertyId(name)); }
  void SetFloat(std::string_view name, float value) { SetFloat(Shader::PropertyId(name), value); }
  void SetInt(std::string_view name, int32_t value) { SetInt(Shader::PropertyId(name), value); }
  void SetColor(std::string_view name, const Color& value) { SetColor(Shader::PropertyId(name), value); }
  void SetVector(std::string_view name, const Vector4& value) { SetVector(Shader::PropertyId(name), value); }
  void SetMatrix(std::string_view name, const Matrix4x4& value) { SetMatrix(Shader::PropertyId(name), value); }
  void SetTexture(std::string_view name, std::shared_ptr<Texture> value) {
    SetTexture(Shader::PropertyId(name), std::move(value));
  }
  void SetTextureScale(std::string_view name, const Vector2& scale) {
    SetTextureScale(Shader::PropertyId(name), scale);
  }
  void SetTextureOffset(std::string_view name, const Vector2& offset) {
    SetTextureOffset(Shader::PropertyId(name), offset);
  }
  void SetFloats(std::string_view name, const Array<float>& values) { SetFloats(Shader::PropertyId(name), values); }
  void SetVectors(std::string_view name, const Array<Vector4>& values) { SetVectors(Shader::PropertyId(name), values); }

  void OnLoad() override;
  HIDDEN const Gpu::PropertyBlock& Properties() const { return *_properties; }
  HIDDEN const std::vector<Text>& EnabledKeywords() const { return _keywords; }

 private:
  template <class T>
  T Get(int32_t id) const;

  std::shared_ptr<Shader> _shader;
  MARK(Stored) int32_t _renderQueue = -1;
  MARK(Stored) std::vector<Text> _keywords;
  // The values from the material's file, which `OnLoad` sets and removes from here.
  MARK(Stored) MARK(name("shader")) Text _shaderName;
  MARK(Stored) Dictionary<Text, std::shared_ptr<Texture>> _textures;
  MARK(Stored) Dictionary<Text, Color> _colors;
  MARK(Stored) Dictionary<Text, Vector4> _vectors;
  MARK(Stored) Dictionary<Text, float> _floats;
  std::unique_ptr<Gpu::PropertyBlock> _properties;
};

}  // namespace Engine
