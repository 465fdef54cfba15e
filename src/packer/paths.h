#pragma once

#include <string>
#include <string_view>

namespace Packer {

/// Macs write a letter and its accent apart in the names of files. Scenes and code have the two in one, and so has this.
std::string Composed(std::string_view name);

inline constexpr std::string_view kLanguages = "languages/";

/// "languages/en/title.png" is "en_title.png" to code.
std::string KeyOf(const std::string& path);

/// The path of a file to which a model at the path `model` refers.
std::string PathBeside(const std::string& model, std::string_view uri);

}  // namespace Packer
