#pragma once

#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/scene/world.h"
#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/universal_renderer.h"
#include "support/kit_shaders.h"
#include "support/pixels.h"

namespace Vesko {

/// Chooses the device for a test. It comes before anything that draws. The other device has its depth reversed, its screen
/// begins with the top row, and it takes more lights, cookies and shadows.
struct ChosenDevice {
  explicit ChosenDevice(bool isOther) {
    if (isOther) setenv("NIMBRA_GPU", "d3d-class", 1);
  }
};

/// Stands in its place for what the weakest tablets lack: geometry stages, exact colours, and buffers for all shaders. All
/// others with OpenGL ES have them.
struct UsualTablet {
  UsualTablet() {
    if (const char* kind = std::getenv("NIMBRA_GPU"); kind && std::string_view(kind) == "least")
      setenv("NIMBRA_GPU", "es", 1);
  }
};

/// A white floor under the sun, and a camera that looks down at it. The kit's pipeline draws them.
class LitFloor : public Engine::World {
 protected:
  LitFloor() {
    ProvideKitShaders();
    Engine::Screen::SetSize(128, 128);
    Engine::Rendering::SetAmbientColor({0.2f, 0.2f, 0.2f, 1});
    asset->Lighting.SetMaxShadowDistance(60);
    Engine::PipelineSettings::SetActive(asset);

    camera = AddCamera({0, 20, 0});
    floor = AddBox({0, -0.5f, 0}, {20, 1, 20}, {1, 1, 1, 1});
    sun = AddLight(Engine::LightKind::Directional, 0.8f, {0, 10, 0});
    sun->GetTransform()->SetEulerAngles({90, 0, 0});  // from above
  }
  ~LitFloor() override {
    Engine::PipelineSettings::SetActive(nullptr);
    Engine::Frame::Step(0);
  }

  static Engine::Ref<Engine::Camera> AddCamera(const Engine::Vector3& position) {
    Engine::Ref<Engine::Camera> added = Engine::SceneObject::Create("Camera")->AddComponent<Engine::Camera>();
    added->GetTransform()->SetPosition(position);
    added->GetTransform()->SetEulerAngles({90, 0, 0});
    added->orthographic = true;
    added->orthographicSize = 8;  // a unit is eight pixels
    added->farPlane = 50;
    added->clear = Engine::CameraClear::Color;
    added->background = {0, 0, 0, 1};
    return added;
  }
  static Engine::Ref<Engine::MeshRenderer> AddBox(const Engine::Vector3& position, const Engine::Vector3& size,
                                                  const Engine::Color& color) {
    auto box = Engine::SceneObject::Create("Box");
    box->GetTransform()->SetPosition(position);
    box->GetTransform()->SetLocalScale(size);
    box->AddComponent<Engine::MeshFilter>()->SetSharedMesh(Engine::Mesh::Cube());
    Engine::Ref<Engine::MeshRenderer> renderer = box->AddComponent<Engine::MeshRenderer>();
    auto material = std::make_shared<Engine::Material>(Engine::Shader::Find("Vesko/Lit"));
    material->SetMainColor(color);
    renderer->SetSharedMaterial(material);
    return renderer;
  }
  static Engine::Ref<Engine::Light> AddLight(Engine::LightKind kind, float intensity, const Engine::Vector3& position) {
    Engine::Ref<Engine::Light> light = Engine::SceneObject::Create("Light")->AddComponent<Engine::Light>();
    light->kind = kind;
    light->intensity = intensity;
    light->GetTransform()->SetPosition(position);
    return light;
  }
  /// The brightness of the floor at a place, from 0 to 255.
  static int32_t FloorAt(float x, float z) {
    return Engine::PixelOf(nullptr, static_cast<int32_t>(64 + x * 8), static_cast<int32_t>(64 + z * 8)).g;
  }
  /// What the screen shows.
  static std::shared_ptr<Engine::Texture> Picture() {
    auto picture = std::make_shared<Engine::Texture>(Engine::Screen::Width(), Engine::Screen::Height());
    Engine::RenderTexture::SetActive(nullptr);
    picture->ReadTarget({0, 0, static_cast<float>(picture->Width()), static_cast<float>(picture->Height())}, 0, 0);
    return picture;
  }
  /// Writes the screen into the folder that the variable "NIMBRA_PICTURES" names, for somebody to look at.
  static void Keep(const std::string& name) {
    if (!std::getenv("NIMBRA_PICTURES")) return;
    const Engine::Bytes png = Picture()->ToPng();
    const std::string device = Engine::Graphics::IsTopLeft() ? "other-" : "";
    std::ofstream(std::filesystem::path(std::getenv("NIMBRA_PICTURES")) / (device + name), std::ios::binary)
        .write(reinterpret_cast<const char*>(png.Data()), static_cast<std::streamsize>(png.Length()));
  }

  std::shared_ptr<VeskoRenderPipelineAsset> asset = std::make_shared<VeskoRenderPipelineAsset>();
  Engine::Ref<Engine::Camera> camera;
  Engine::Ref<Engine::MeshRenderer> floor;
  Engine::Ref<Engine::Light> sun;
};

}  // namespace Vesko
