/*
 * Turns the meshes below an object into an ordered list of strokes and gets them ready for
 * writing. InitBase builds the list and must run before Init unless Strokes is already filled.
 * Init then prepares the strokes one by one and afterwards resets the strokes made of several
 * pieces.
 */
#include "host/components/painting/write_word.h"

#include <algorithm>

#include "engine/physics/collider.h"
#include "engine/scene/get_or_add.h"

namespace ChineseCharacters {

using namespace Engine;

void WriteWord::OnCreate() { WordMeshMutis = Owner()->GetComponentsInChildren<WordMeshMuti>(); }

void WriteWord::InitBase() {
  GetTransform()->SetLocalPosition({});
  GetTransform()->SetLocalRotation({});
  GetTransform()->SetLocalScale({1, 1, 1});

  std::vector<Ref<WordMesh>> strokes;
  for (const Ref<MeshFilter>& filter : Owner()->GetComponentsInChildren<MeshFilter>()) {
    const Ref<SceneObject> object = filter->Owner();
    // An existing stroke is used again, so a second InitBase adds no duplicates.
    const Ref<WordMesh> stroke = strokes.emplace_back(GetOrAdd<WordMesh>(object));
    stroke->WordMeshFilter = filter;
    stroke->WordMeshRender = object->GetComponent<MeshRenderer>();
    GetOrAdd<MeshCollider>(object)->SetSharedMesh(filter->SharedMesh());
  }
  WordMeshMutis = Owner()->GetComponentsInChildren<WordMeshMuti>();
  for (const Ref<WordMeshMuti>& muti : WordMeshMutis) {
    // The code below takes the first piece and begins searching at the second, which an empty list
    // doesn't allow.
    if (muti->SubStrokes.empty()) throw ArgumentOutOfRangeException("SubStrokes");
  }

  const auto follows = [&](const Ref<WordMesh>& stroke) {
    return std::ranges::any_of(WordMeshMutis, [&](const Ref<WordMeshMuti>& muti) {
      return std::find(muti->SubStrokes.begin() + 1, muti->SubStrokes.end(), stroke) != muti->SubStrokes.end();
    });
  };
  std::vector<Ref<WordMesh>> ordered;
  // Later pieces are skipped where they stand and inserted after their first one. If meshes 0 to 3
  // include a stroke with the pieces 1 and 3, the order becomes 0, 1, 3, 2.
  for (const Ref<WordMesh>& stroke : strokes) {
    if (follows(stroke)) continue;
    ordered.push_back(stroke);
    for (const Ref<WordMeshMuti>& muti : WordMeshMutis) {
      const auto& pieces = muti->SubStrokes;
      if (pieces.front() == stroke) ordered.insert(ordered.end(), pieces.begin() + 1, pieces.end());
    }
  }
  Strokes = Array<Ref<WordMesh>>(std::span<const Ref<WordMesh>>(ordered));
}

void WriteWord::Init(const std::shared_ptr<Material>& material, const Color& color) {
  for (const Ref<WordMesh>& stroke : Strokes) stroke->Init(color, material);
  InitMutis(material);
}
void WriteWord::Init(int32_t stroke, const std::shared_ptr<Material>& material, const Color& color) {
  const Ref<WordMesh> chosen = Strokes[static_cast<size_t>(stroke)];
  chosen->Init(color, material);
  // Preparing one piece resets the marks of all pieces in its group, but only this piece is filled
  // anew.
  const auto muti = std::ranges::find_if(WordMeshMutis, [&](const Ref<WordMeshMuti>& each) {
    return std::ranges::find(each->SubStrokes, chosen) != each->SubStrokes.end();
  });
  if (muti != WordMeshMutis.end()) (*muti)->Init(material);
}
void WriteWord::InitMutis(const std::shared_ptr<Material>& material) {
  for (const Ref<WordMeshMuti>& muti : WordMeshMutis) muti->Init(material);
}

Vector3 WriteUtility::CatmullRomPoint(const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3,
                                      float t) {
  // At a t of 0 only p1 is left, and at 1 the terms add up to p2. The slope at p1 is half of p2 -
  // p0, so neighbouring sections join without a corner. Evenly spaced values 0, 1, 2, 3 give 1.5
  // at a t of 0.5.
  return p1 + (p2 - p0) * (0.5f * t) + (p0 * 2 - p1 * 5 + p2 * 4 - p3) * (0.5f * t * t) +
         (p1 * 3 - p0 - p2 * 3 + p3) * (0.5f * t * t * t);
}

}  // namespace ChineseCharacters
