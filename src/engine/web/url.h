#pragma once

#include "engine/core/text.h"

/// Addresses on the web, as texts.
///
///     Url::Escape("a b/c", "/");     // "a%20b/c"
namespace Engine::Url {

/// The characters that give an address its structure, apart from "#", which ends it.
inline constexpr std::string_view kReserved = ":/?[]@!$&'()*+,;=";

/// Every byte becomes "%XX", except letters, digits, "-._~" and those in `kept`.
std::string Escape(std::string_view text, std::string_view kept = {});
std::string Unescape(std::string_view text);  ///< A "%" that no two hexadecimal digits follow stays.

/// Escapes the characters that may not stand in an address, such as the spaces and Chinese letters in the file names of
/// catalogs. What is escaped already stays as it is.
std::string ForWire(std::string_view url);

/// The absolute form of an address that a file at `base` names. An address that is absolute, or none at all, stays.
Text Resolve(const Text& base, const Text& address);

bool IsOnWeb(std::string_view url);  ///< Whether it begins with "http://" or "https://", in any case of its letters.

/// The host's name in lower case. None unless the text is an absolute address.
Text HostOf(std::string_view url);

}  // namespace Engine::Url
