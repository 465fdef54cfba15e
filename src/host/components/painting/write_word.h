#pragma once

#include "host/components/painting/word_mesh.h"

namespace ChineseCharacters {

/// A character to write. Its strokes stand below it.
class WriteWord : public Engine::Component {
  REFLECT()
 public:
  Engine::Array<Engine::Ref<WordMesh>> Strokes;  ///< In the order of writing.
  std::vector<Engine::Ref<WordMeshMuti>> WordMeshMutis;

  /// Makes a stroke of each mesh below, in their order there. The pieces of a `WordMeshMuti` follow its first one.
  void InitBase();
  /// Gets all strokes ready, and fills them with a colour.
  void Init(const std::shared_ptr<Engine::Material>& material, const Engine::Color& color);
  /// The same for one stroke.
  void Init(int32_t stroke, const std::shared_ptr<Engine::Material>& material, const Engine::Color& color);
  void InitMutis(const std::shared_ptr<Engine::Material>& material);

 protected:
  void OnCreate() override;
};

namespace STATIC_CLASS WriteUtility {
/// A point of a smooth way through four points: `p1` at a `t` of 0, `p2` at 1.
Engine::Vector3 CatmullRomPoint(const Engine::Vector3& p0, const Engine::Vector3& p1, const Engine::Vector3& p2,
                                const Engine::Vector3& p3, float t);
}  // namespace WriteUtility

}  // namespace ChineseCharacters
