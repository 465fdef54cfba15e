/*
 * Keeps drawn letters on shared square textures, filled row by row, and finds or makes the sheet
 * that holds all letters of a text. With first drops older sheets that are no longer used, then
 * looks for one that already has everything, then tries to add to the last, and only then begins a
 * new one.
 */
#include "engine/ui/letter_sheet.h"

#include <algorithm>

namespace Engine {
namespace {

// Most apps need few letters, so the first sheet is small. Only a text that alone needs more gets the largest.
constexpr int32_t kFirstSize = 512, kUsualSize = 2048, kLargestSize = 4096;

std::vector<std::unique_ptr<LetterSheet>>& Sheets() {
  static auto& sheets = *new std::vector<std::unique_ptr<LetterSheet>>();
  return sheets;
}

}  // namespace

const LetterSheet& LetterSheet::With(std::vector<Key>& letters) {
  auto& sheets = Sheets();
  const LetterSheet* last = sheets.empty() ? nullptr : sheets.back().get();  // It takes what is new.
  // A use count of 1 means that only the sheet itself still holds the texture. The last sheet
  // stays even then.
  std::erase_if(sheets, [&](const auto& sheet) { return sheet.get() != last && sheet->texture.use_count() == 1; });
  for (const auto& sheet : sheets) {
    if (sheet->HasAll(letters)) return *sheet;
  }
  if (!sheets.empty() && sheets.back()->AddAll(letters)) return *sheets.back();

  int32_t size = sheets.empty() ? kFirstSize : std::min(sheets.back()->texture->Width() * 2, kUsualSize);
  for (;;) {
    const auto& sheet = sheets.emplace_back(std::make_unique<LetterSheet>(size));
    // A sheet that is too small is dropped and tried again at twice the size; at 4096 the letters
    // are halved instead. At one pixel the sheet is taken even when not all fit, or the loop could
    // go on for ever.
    if (sheet->AddAll(letters) || letters.front().pixels == 1) return *sheet;
    sheets.pop_back();
    if (size < kLargestSize) size *= 2;
    else
      for (Key& letter : letters) letter.pixels = std::max(letter.pixels / 2, 1);
  }
}

void LetterSheet::Forget(const Font::Face& face) {
  for (const auto& sheet : Sheets()) {
    // The keys hold the face's address, which a later face could get again.
    std::erase_if(sheet->_letters, [&](const auto& letter) { return letter.first.face == &face; });
  }
}

const LetterSheet::Letter* LetterSheet::Find(const Key& key) const {
  const auto found = _letters.find(key);
  return found != _letters.end() && found->second ? &*found->second : nullptr;
}

bool LetterSheet::HasAll(const std::vector<Key>& letters) const {
  return std::ranges::all_of(letters, [this](const Key& letter) { return _letters.contains(letter); });
}
bool LetterSheet::AddAll(const std::vector<Key>& letters) {
  return std::ranges::all_of(letters, [this](const Key& letter) { return _letters.contains(letter) || Add(letter); });
}

/// False when there is no room left.
bool LetterSheet::Add(const Key& key) {
  const LetterPicture picture = key.face->Draw(key.glyph, key.pixels, key.style);
  if (picture.width == 0) {
    // Noting that there is no picture keeps the letter from being drawn again.
    _letters[key] = std::nullopt;
    return true;
  }
  const int32_t size = texture->Width();
  if (_x + picture.width + 1 > size) {
    _x = 1;
    _y += std::exchange(_rowHeight, 0) + 1;
  }
  if (picture.width + 2 > size || _y + picture.height + 1 > size) return false;
  texture->SetPixels(_x, _y, picture.width, picture.height, picture.pixels);
  texture->Apply();
  const auto part = [&](int32_t length) { return static_cast<float>(length) / static_cast<float>(size); };
  _letters[key] = {picture.place, {part(_x), part(_y), part(picture.width), part(picture.height)}, picture.hasColors};
  _x += picture.width + 1;
  _rowHeight = std::max(_rowHeight, picture.height);
  return true;
}

}  // namespace Engine
