/*
 * Hands out remembered answers and puts a blank entry in place of one that is too old. Segment
 * entries lie inside their sub-app's entry, so whatever removes or replaces that drops them too.
 */
#include "host/subapps/catalog/sub_app_basic_info_cache.h"

namespace App::Main {

using namespace Engine;
using Pivra::Log;

namespace {

void Write(const std::shared_ptr<Log::ILogger>& logger, const Value& content) {
  logger ? logger->Info(content) : Log::Info(content);
}

}  // namespace

void SubAppBasicInfoCache::Answers::Set(std::optional<bool>& answer, const char* kind, bool value) {
  answer = value;
  Write(_logger, fmt::format("设置子包信息缓存({}), {}: {}", kind, _name, value ? "True" : "False"));
}

SubAppBasicInfoCache::InfoDataPtr SubAppBasicInfoCache::GetSubAppInfo(const Text& id) {
  // This is a reference into the dictionary, so assigning to it stores the new entry.
  InfoDataPtr& info = _cacheDb[id];
  if (!info || info->Expired()) info = std::make_shared<InfoData>(id, *this);
  return info;
}

SubAppBasicInfoCache::InstallUpdateInfoPtr SubAppBasicInfoCache::GetSegmentInfo(const Text& id, const Text& segment) {
  // A segment's answers can end before their own time: made 40 seconds into a sub-app entry that
  // lives 60, they are gone after 20.
  InstallUpdateInfoPtr& info = GetSubAppInfo(id)->segments[segment];
  if (!info || info->Expired()) info = std::make_shared<InstallUpdateInfo>(id, segment, *this);
  return info;
}

void SubAppBasicInfoCache::Purge() {
  LogInfo("清除子包信息缓存");
  _cacheDb.Clear();
}
void SubAppBasicInfoCache::RemoveCache(const Text& id) {
  LogInfo("删除子包信息缓存: " + id);
  _cacheDb.Remove(id);
}
void SubAppBasicInfoCache::RemoveCache(const Text& id, const Text& segment) {
  LogInfo(fmt::format("删除子包信息缓存: {}|{}", id, segment));
  GetSubAppInfo(id)->segments.Remove(segment);
}

void SubAppBasicInfoCache::LogInfo(const Value& content) const { Write(_logger, content); }

}  // namespace App::Main
