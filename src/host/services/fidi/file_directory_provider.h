#pragma once

#include "host/services/fidi/fidi.h"

namespace Pivra::Impl::FiDi {

using ::Pivra::FiDi;

namespace Default {

/// The device's files and, below `App::StreamingAssetsPath`, those of the app package.
class FileDirectoryProvider : public FiDi::IFileDirectoryProvider {
  REFLECT()
 public:
  using Text = Engine::Text;
  using Texts = FiDi::Texts;

  FileDirectoryProvider();

  Text GetPathByPathMode(const Text& path, FiDi::PathType pathType) override;
  bool IsStreamingAssetPath(const Text& path) override { return PackagePath(path) != nullptr; }
  FiDi::ExistsResult Exists(const Text& path) override;
  void Delete(const Text& path) override;
  Engine::Task<> DeleteAsync(const Text& path) override;
  void Copy(const Text& from, const Text& to) override;
  Engine::Task<> CopyAsync(const Text& from, const Text& to) override;
  void Move(const Text& from, const Text& to) override;
  Engine::Task<> MoveAsync(const Text& from, const Text& to) override;
  void CreateFile(const Text& path) override;
  void CreateDirectory(const Text& path) override;
  Engine::StreamPtr SmartOpen(const Text& path, bool createIfNotExists) override;
  Engine::StreamPtr Open(const Text& path, Engine::Files::Mode mode, Engine::Files::Access access) override;
  Texts GetFiles(const Text& path, const Text& searchPattern, FiDi::SearchOption option) override;
  Texts GetDirectories(const Text& path, const Text& searchPattern, FiDi::SearchOption option) override;
  int64_t GetFileSize(const Text& path) override;
  Text GetHash(const Engine::StreamPtr& stream, FiDi::FileHashType hashType) override;
  Engine::Task<Text> GetHashAsync(const Engine::StreamPtr& stream, FiDi::FileHashType hashType) override;

  /// The path below the package's assets, as `KelvaneLoader` takes it; none for a path outside.
  HIDDEN Text PackagePath(const Text& path) const;
  /// Throws for a path in the package, which is read only.
  HIDDEN void RefuseInPackage(const Text& path) const;

 private:
  Text _streamingAssetsPath;
  Text _persistantDataPath;
  Text _tempCachePath;
};

}  // namespace Default
}  // namespace Pivra::Impl::FiDi
