#pragma once

#include <set>

#include "packer/sources.h"

namespace Packer {

/// The language that alone needs a file of a game's folder, or an empty text when all languages do.
std::string LanguageOf(const std::string& path);

/// Whether only some tablets have an asset, because it comes with a language or a segment.
bool ComesApart(const std::string& key, const Sources::Asset& asset);

/// The bundles of a game, one for each top folder, each language and each segment, and the "catalog.json" that lists them. Looks for
/// mistakes in everything that goes in. Classes of hot code must be loaded; `missingClasses` are those that aren't
/// because their C# doesn't compile.
Files MakeBundles(const std::string& id, const Sources& sources, const std::set<std::string>& missingClasses,
                  Mistakes& mistakes);

}  // namespace Packer
