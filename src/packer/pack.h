#pragma once

#include <string>
#include <vector>

/// Does the work of the engine's editor: it makes a game of an author's folder, as docs/content.md describes.
namespace Packer {

struct Order {
  std::string folder;
  std::string out;        ///< The folder for the results, which a web server can offer. It may hold several games.
  std::string reference;  ///< The assembly of what the host offers to C#.
  std::string package;    ///< The app package, whose built-in assets scenes may use; or none.
  std::vector<std::string> with;  ///< Folders with more C#, laid out like the game's.
  std::string url = "..";         ///< Where the server shows `out`, as seen from the catalog of its games.
  std::string project;            ///< The app's project code, for the main sub-app.
};

struct Outcome {
  std::vector<std::string> mistakes;  ///< "FILE:LINE: message". With any of them nothing was written.
  std::vector<std::string> warnings;  ///< About files that devices can't use well, and code that they won't run.
  std::string game;                   ///< The folder of the game as it lies on a device.
};

Outcome Pack(const Order& order);
/// The assets that ship with the app: only checked and converted, one file each, as the app package holds them.
Outcome PackBuiltIn(const std::string& folder, const std::string& out);

}  // namespace Packer
