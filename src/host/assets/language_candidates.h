#pragma once

#include <optional>
#include <vector>

#include "engine/content/content_system.h"

namespace Lumora::Nimbra::Assets {

/// Names for assets that exist in several languages. Their keys begin with the language's prefix, "en_title.png", and
/// callers write "$title.png". The app's language comes first, then those that the catalogs have. Once an asset was found
/// in one of these, that language stays until another game runs, which may have other languages.
class LanguageCandidates {
 public:
  using Text = Engine::Text;
  static const std::vector<Text>& Languages();

  std::vector<Text> FormatBundleName(const Text& key);       ///< The candidates, in the order in which to try them.
  void SeekBackLanguage(const Text& key, const Text& name);  ///< To be called when the candidate `name` was loaded.
  bool IsBackSeeking() const { return _isBackSeeking; }      ///< Whether candidates are only guesses, which may fail.

 private:
  static std::optional<std::vector<Text>> GetMaybeLanguages();

  std::weak_ptr<Engine::ContentSystem> _content;  ///< The content of the game that the members below are about.
  std::optional<std::vector<Text>> _maybeLanguages;
  Text _backLanguage;
  bool _isBackSeeking = false;
};

}  // namespace Lumora::Nimbra::Assets
