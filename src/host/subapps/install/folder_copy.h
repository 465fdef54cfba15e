#pragma once

#include "engine/core/text.h"

namespace App::Main {

/// Copies the files of a sub-app's folder, which may lie in the app package, into another one. They replace those of the
/// same name, and others stay. So do downloaded segments where the sub-app itself isn't whole. The target's marker goes
/// first and isn't written again, and the version file comes last: a copy that is broken off counts neither as complete
/// nor as the new version. Throws the first error, and then deletes what it has copied, which would be of no use and may
/// have filled the disk. Blocks.
///
///     co_await Workers::Run([=] { CopySubAppFiles(builtIn, folder); });
///     SubAppManageUtil::WriteIntegrityFile(folder);
void CopySubAppFiles(const Engine::Text& from, const Engine::Text& to, bool withVersion = true);
/// Deletes a copy without its marker: the whole folder, or where segments are installed, only the files of `from`.
void DeleteSubAppFiles(const Engine::Text& from, const Engine::Text& to);
void CopySubAppVersion(const Engine::Text& from, const Engine::Text& to);  ///< What `withVersion` leaves out.

}  // namespace App::Main
