/*
 * Turns a key such as "$title.png" into the names to try, one per possible language, and remembers
 * the language that worked. `FormatBundleName` gathers the languages once and lists the names;
 * `SeekBackLanguage`, called after a load, replaces the guesses with a single fallback. All this
 * state belongs to one game's content and is dropped when that changes.
 */
#include "host/assets/language_candidates.h"

#include <algorithm>

#include "host/assets/asset_log.h"
#include "host/assets/catalog_kit.h"
#include "host/assets/content_catalogs.h"
#include "host/assets/replaced.h"
#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;

namespace {

constexpr std::string_view kEnglish = "en_";

Text AppLanguage() {
  const auto info = Pivra::Sys::Info();
  return info ? info->Language() : "";
}

bool IsInACatalog(const Text& name) {
  for (const auto& [id, locators] : CatalogKit::CatalogDic()) {
    for (const auto& locator : locators) {
      if (!locator->Locate(name).empty()) return true;
    }
  }
  return false;
}

/// The first of the prefixes that the name begins with.
auto PrefixOf(std::string_view name, const std::vector<Text>& prefixes) {
  return std::ranges::find_if(prefixes, [name](const Text& prefix) { return name.starts_with(prefix); });
}

}  // namespace

const std::vector<Text>& LanguageCandidates::Languages() {
  static const auto& languages = *new std::vector<Text>{
      "ar_", "de_", "en_", "es_", "fr_", "hi_", "it_", "id_", "ja_", "ko_",
      "ms_", "pl_", "pt_", "ru_", "vi_", "th_", "tr_", "zh_", "zht_"};
  return languages;
}

/// English first, whenever a catalog has it; then the others in the order in which their first keys stand.
std::optional<std::vector<Text>> LanguageCandidates::GetMaybeLanguages() {
  // None means "not known yet", so `FormatBundleName` asks again next time. An empty list is a
  // final answer.
  if (CatalogKit::CatalogDic().IsEmpty()) return std::nullopt;
  std::vector<Text> missing = Languages(), found;
  const Text own = AppLanguage();
  const auto isOwn = [&own](const Text& prefix) { return !own.IsEmpty() && prefix.View().starts_with(own); };
  // The app's language is no guess, as `FormatBundleName` adds it separately. Only the first match
  // goes: "zh" removes "zh_" but leaves "zht_".
  if (const auto place = std::ranges::find_if(missing, isOwn); place != missing.end()) missing.erase(place);
  for (const auto& [id, locators] : CatalogKit::CatalogDic()) {
    for (const auto& locator : locators) {
      for (const Value& key : locator->Keys()) {
        if (missing.empty()) return found;
        if (!key.Is<Text>()) continue;
        const auto prefix = PrefixOf(key.As<Text>(), missing);
        if (prefix == missing.end()) continue;
        // Inserted before the erase, because `prefix` points into `missing`. Keys with "fr_",
        // "en_" and "de_", in this order, give "en_", "fr_", "de_".
        found.insert(*prefix == kEnglish ? found.begin() : found.end(), *prefix);
        missing.erase(prefix);
      }
    }
  }
  return found;
}

std::vector<Text> LanguageCandidates::FormatBundleName(const Text& key) {
  if (!key.View().starts_with('$')) return {key};
  // Has to come before `_maybeLanguages` is read, or the previous game's languages would be used.
  if (const auto content = ContentCatalogs::Current(); _content.lock() != content) {
    *this = {};
    _content = content;
  }
  if (!_maybeLanguages) {
    _maybeLanguages = GetMaybeLanguages();
    if (_maybeLanguages) kAssetLog.Info("[FormatBundleName]maybeLanguages: {}", fmt::join(*_maybeLanguages, ", "));
  }
  std::vector<Text> candidates;
  const auto add = [&](const Text& prefix) { candidates.emplace_back(Replaced(key, "$", prefix)); };
  add(AppLanguage() + "_");
  // With "de" the first candidate is "de_title.png"; it is kept only if a catalog has it.
  if (IsInACatalog(candidates.front())) {
    kAssetLog.Info("[FormatBundleName]isFound: {}, all: {}", candidates.front(), candidates.front());
  } else {
    candidates.clear();
  }
  if (_maybeLanguages && !_maybeLanguages->empty()) {
    _isBackSeeking = true;
    for (const Text& prefix : *_maybeLanguages) add(prefix);
  } else if (_maybeLanguages && !_backLanguage.IsEmpty()) {
    add(_backLanguage);
  }
  kAssetLog.Info("[FormatBundleName]bundleNames: {}", fmt::join(candidates, ", "));
  return candidates;
}

void LanguageCandidates::SeekBackLanguage(const Text& key, const Text& name) {
  if (!_isBackSeeking || !_backLanguage.IsEmpty() || !key.View().starts_with('$')) return;
  const auto prefix = PrefixOf(name, Languages());
  // A hit in the app's own language says nothing about the fallback, so the guessing goes on.
  if (prefix == Languages().end() || *prefix == AppLanguage() + "_") return;
  _isBackSeeking = false;
  // Empty rather than none, which would start a new search. After "fr_title.png", the key
  // "$icon.png" gives "fr_icon.png" as its only fallback.
  _maybeLanguages.emplace();
  _backLanguage = *prefix;
  kAssetLog.Info("[SeekBackLanguage]找到回滚的语言：{}  {}", _backLanguage, name);
}

}  // namespace Lumora::Nimbra::Assets
