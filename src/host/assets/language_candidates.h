#pragma once

#include <optional>
#include <vector>

#include "engine/core/text.h"

namespace Lumora::Nimbra::Assets {

/// Names for assets that exist in several languages. Their keys begin with the language's prefix, "en_title.png", and
/// callers write "$title.png". The app's language comes first, then those that the catalogs have; once one of these has
/// been found it stays.
class LanguageCandidates {
 public:
  using Text = Engine::Text;
  static const std::vector<Text>& Languages();

  std::vector<Text> FormatBundleName(const Text& key);       ///< In the order in which to try them.
  void SeekBackLanguage(const Text& key, const Text& name);  ///< The candidate `name` has been loaded.
  bool IsBackSeeking() const { return _isBackSeeking; }      ///< Some candidates may well not exist.

 private:
  static std::optional<std::vector<Text>> GetMaybeLanguages();

  std::optional<std::vector<Text>> _maybeLanguages;
  Text _backLanguage;
  bool _isBackSeeking = false;
};

}  // namespace Lumora::Nimbra::Assets
