/*
 * Picks the render pipeline settings for the sub-app that starts and puts others in their place
 * when it goes. StartUp notes the pipeline type in static fields that ClearUp reads later, and the
 * resource manager made for URP lives from the one call to the other. PipelineSetter chooses from
 * its own fields and leaves that shared state alone.
 */
#include "host/launch/switching/vesko_kit.h"

#include "engine/content/built_in.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;
using Pivra::Log;
using Pivra::Res;
using Pivra::Sys;
using PerfLevel = Sys::PerfLevel;

namespace {

PerfLevel Performance() {
  const auto performance = Sys::Perf();
  // A device without performance data counts as Poor and so gets the low settings.
  return performance ? performance->Overall() : PerfLevel::Poor;
}

}  // namespace

void VeskoKit::StartUp() {
  const bool isUrp = GetLaunchArgs("use_urp") == "1";
  _lastPipelineType = isUrp ? PipelineType::URP : PipelineType::Default;
  // Set once and kept for later sub-apps. After a URP start, a non-URP one gets Pipeline/Default;
  // if the first start was non-URP, it gets null.
  if (_firstPipelineType == PipelineType::None) _firstPipelineType = _lastPipelineType;

  if (isUrp) {
    Log::Info("[StartUp] URP项目，开始配置管线资源");
    _res = Res::GetManager("VeskoKit");
    ModifyPipeline();
  } else if (_firstPipelineType == PipelineType::URP) {
    PipelineSettings::SetActive(BuiltIn::Load<PipelineSettings>(DEFAULT_PATH));
    Log::Info("[StartUp] 重置管线：Pipeline/Default");
  } else {
    PipelineSettings::SetActive(nullptr);
    Log::Info("[StartUp] 非URP项目，重置管线：null");
  }
}

void VeskoKit::ModifyPipeline() {
  const Text path = GetAssetPath(Performance());
  const auto loaded = _res ? _res->Load<PipelineSettings>(path, Res::ReleasePolicy::Manual) : nullptr;
  std::shared_ptr<PipelineSettings> settings;
  if (loaded && loaded->IsLoaded()) settings = loaded->Result().As<std::shared_ptr<PipelineSettings>>();
  if (settings) Log::Info("加载渲染管线OK：" + path);
  else Log::Error("加载渲染管线失败：" + path);
  // Runs after a failed load too: settings is null then, so the previous pipeline doesn't stay
  // active.
  PipelineSettings::SetActive(settings);
}

void VeskoKit::ClearUp() {
  if (_lastPipelineType == PipelineType::URP) {
    PipelineSettings::SetActive(BuiltIn::Load<PipelineSettings>(DEFAULT_PATH));
    Log::Info("[ClearUp] 重置管线：Pipeline/Default");
  } else {
    PipelineSettings::SetActive(nullptr);
    Log::Info("[ClearUp] 重置管线：null");
  }
  if (!_res) return;
  // The exchange empties _res, so a second ClearUp returns at the check above.
  Res::DisposeManager(std::exchange(_res, nullptr));
  Log::Info("销毁管线资源加载器");
}

Text VeskoKit::GetLaunchArgs(const Text& key) {
  const SubAppPtr current = SubAppSystem::CurrentSubApp();
  const auto options = current && current->LaunchArgs() ? current->LaunchArgs()->Options : nullptr;
  const auto option = options ? options->Get(key) : nullptr;
  // An option that is a list counts as absent.
  return option && !option->IsList() ? option->AsString() : "";
}

Text VeskoKit::GetAssetPath(PerfLevel level) {
  if (level == PerfLevel::Good) return HIGHT_PATH;
  return level == PerfLevel::Average ? MEDIUM_PATH : LOW_PATH;
}

void PipelineSetter::OnEnable() {
  const PerfLevel level = Performance();
  PipelineSettings::SetActive(level == PerfLevel::Good ? good : level == PerfLevel::Average ? average : poor);
}

}  // namespace App::Main
