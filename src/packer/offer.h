#pragma once

#include "packer/archive.h"
#include "packer/game_file.h"

namespace Packer {

/// What a static web server offers: archives, covers, and the answer to the question which games there are.
struct Offer {
  static constexpr const char* kReply = "QuarvelPackage/GetQuarvelSubPackageData";

  std::string url;      ///< Under which the server shows the folder. It may be relative to the reply.
  std::string project;  ///< The app's project code: the main sub-app is known to servers as that and ".main".

  /// The files for one game, without the reply. Their names follow from their content, so no cache is ever wrong, and
  /// whoever still fetches an earlier version can go on.
  Files Make(const GameFile& game, const Files& folder, const Files& covers, Json& entry) const;
  /// The reply with this game in it, in the place that it had in the earlier one. Throws a `Json::exception` when that one
  /// can't be read.
  static std::string Reply(std::string_view earlier, const Json& entry);
};

}  // namespace Packer
