/*
 * Moves a material's numbers, colors, vectors and texture placement from a start to an end value
 * while clips play. SetTarget gives a clip's behaviour its material, and the mixer copies that of
 * its first input in OnGraphStart, so the target has to be set before. In a frame, SetupFrame
 * readies the mixers, Blend adds a clip's share and notes its property, and ApplyFrame writes the
 * noted properties. The texture itself isn't mixed but set by OnFrame.
 */
#include "host/animation/tracks/renderer_shader_track.h"

namespace Lumora::Nimbra::Timeline {

using namespace Engine;
using PropertyType = RendererShaderBehaviour::PropertyType;

int32_t RendererShaderBehaviour::PropertyID() {
  if (_propertyID) return *_propertyID;
  if (_propertyName.IsEmpty()) return -1;
  // Looked up once by name and then kept; the assignment returns the optional, which is read right
  // away.
  return *(_propertyID = Shader::PropertyId(_propertyName));
}

void RendererShaderBehaviour::InitValue() {
  // Without a material nothing is marked as done, so a later call tries again.
  if (_useStartLocation || IsInitStartLocation || !_material) return;
  const int32_t id = PropertyID();
  switch (_propertyType) {
    case PropertyType::Int: _startValue->SetValue(_material->GetInt(id)); break;
    case PropertyType::Float: _startValue->SetValue(_material->GetFloat(id)); break;
    case PropertyType::Texture:
      if (_updateOffset) _startValue->SetOffsetValue(_material->GetTextureOffset(id));
      if (_updateTiling) _startValue->SetTilingValue(_material->GetTextureScale(id));
      if (_updateTexture) _startValue->SetValue(_material->GetTexture(id));
      break;
    case PropertyType::Color: _startValue->SetValue(_material->GetColor(id)); break;
    case PropertyType::Vector: _startValue->SetValue(_material->GetVector(id)); break;
    default: return;
  }
  IsInitStartLocation = true;
}

void RendererShaderBehaviour::OnFrame(const TimelineNodePtr&, TimelineFrame, const Ref<Object>&) {
  if (_propertyType != PropertyType::Texture || !_updateTexture || !_material || _propertyName.IsEmpty()) return;
  // The end texture is set at once, whatever the progress; the start texture plays no part.
  _material->SetTexture(PropertyID(), _endValue->TextureValue());
}

void RendererShaderClip::SetTarget(Ref<Renderer> renderer) {
  if (!renderer) return;
  const Array<std::shared_ptr<Material>> materials = renderer->Materials();
  if (materials.Span().empty()) return;
  // Compared as signed numbers, so that -1 stays -1. With 3 materials, 2 gives the third, 5 falls
  // back to the first, and -1 gets the main one.
  const int32_t index = MaterialsIndex < static_cast<int32_t>(materials.Length()) ? MaterialsIndex : 0;
  if (index < -1) throw IndexOutOfRangeException();
  templateBehaviour->SetMaterial(index == -1 ? renderer->GetMaterial() : materials[static_cast<size_t>(index)]);
}

void RendererShaderMixerBehaviour::OnGraphStart(const TimelineNodePtr& node) {
  TweenMixerBehaviour::OnGraphStart(node);
  const TimelineNodePtr first = node->InputCount() > 0 ? node->GetInput(0) : nullptr;
  const auto clip = first ? std::dynamic_pointer_cast<RendererShaderBehaviour>(first->Behaviour()) : nullptr;
  // An input of another class leaves the material as it was, and while that is null, Blend skips
  // the clips.
  if (clip) _material = clip->CurMaterial();
}

void RendererShaderMixerBehaviour::SetupFrame() {
  _intMixer.SetupFrame();
  _floatMixer.SetupFrame();
  _colorMixer.SetupFrame();
  _tilingMixer.SetupFrame();
  _offsetMixer.SetupFrame();
  _vector4Mixer.SetupFrame();
  // Kept entries would have ApplyFrame write properties that no clip changes any more.
  _conditions.clear();
}

void RendererShaderMixerBehaviour::Blend(RendererShaderBehaviour& behaviour, float progress, float weight) {
  if (!_material || behaviour.PropertyName().IsEmpty() || !behaviour.StartValue() || !behaviour.EndValue()) return;
  // Has to come before the start is read, since it may fill that very record.
  behaviour.InitValue();
  const RendererShaderBehaviour::ShaderValue &start = *behaviour.StartValue(), &end = *behaviour.EndValue();
  const PropertyType type = behaviour.ClipPropertyType();
  switch (type) {
    case PropertyType::Int: _intMixer.Blend(start.IntValue(), end.IntValue(), progress, weight); break;
    case PropertyType::Float: _floatMixer.Blend(start.FloatValue(), end.FloatValue(), progress, weight); break;
    case PropertyType::Texture:
      if (behaviour.UpdateOffset()) _offsetMixer.Blend(start.OffsetValue(), end.OffsetValue(), progress, weight);
      if (behaviour.UpdateTiling()) _tilingMixer.Blend(start.TilingValue(), end.TilingValue(), progress, weight);
      break;
    case PropertyType::Color: _colorMixer.Blend(start.ColorValue(), end.ColorValue(), progress, weight); break;
    case PropertyType::Vector: _vector4Mixer.Blend(start.Vector4Value(), end.Vector4Value(), progress, weight); break;
    default: return;
  }
  const int32_t id = behaviour.PropertyID();
  // One entry for each property, even when clips overlap. A second one would run the mixer again
  // on the value that ApplyFrame had just written.
  const auto known = std::ranges::find(_conditions, id, [](const auto& condition) { return condition.first; });
  if (known == _conditions.end()) _conditions.emplace_back(id, type);
  else known->second = type;
}

void RendererShaderMixerBehaviour::ApplyFrame() {
  for (const auto& [id, type] : _conditions) {
    // Not null here, as Blend adds no entry without a material.
    Material& material = *_material;
    switch (type) {
      case PropertyType::Int: material.SetInt(id, _intMixer.ApplyFrame(material.GetInt(id))); break;
      case PropertyType::Float: material.SetFloat(id, _floatMixer.ApplyFrame(material.GetFloat(id))); break;
      case PropertyType::Texture:
        material.SetTextureOffset(id, _offsetMixer.ApplyFrame(material.GetTextureOffset(id)));
        material.SetTextureScale(id, _tilingMixer.ApplyFrame(material.GetTextureScale(id)));
        break;
      case PropertyType::Color: material.SetColor(id, _colorMixer.ApplyFrame(material.GetColor(id))); break;
      case PropertyType::Vector: material.SetVector(id, _vector4Mixer.ApplyFrame(material.GetVector(id))); break;
    }
  }
}

}  // namespace Lumora::Nimbra::Timeline
