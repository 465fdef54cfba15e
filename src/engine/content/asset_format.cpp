/*
 * Keeps the list of formats and chooses among them by a file's ending and the wanted type. It also
 * adds the formats for templates, data assets, scenes and plain text. Their decoders do the
 * reading at once and return a closure that makes the asset later, when an asset source is at
 * hand.
 */
#include "engine/content/asset_format.h"

#include <algorithm>

#include "engine/content/data_asset.h"
#include "engine/content/stored_scene.h"
#include "engine/core/unicode.h"

namespace Engine {
namespace {

/// All formats. Static initialisers add them before anybody looks for one.
std::vector<AssetFormat>& All() {
  // Made at the first call, so an `Adder` in any source file may run before this file's own static
  // objects are set up.
  static auto& all = *new std::vector<AssetFormat>();
  return all;
}

bool IsFor(const AssetFormat& format, std::string_view key) {
  const std::string_view file = key.substr(0, key.find('['));
  return std::ranges::any_of(
      format.endings, [&](std::string_view ending) { return AssetFormat::HasEnding(file, ending); });
}

AssetFormat::Decoded DecodeText(const AssetFormat::File& file) {
  const std::string_view all = ViewOf(file.content), text = Unicode::WithoutUtf8Mark(all);
  // A shorter `text` means that a UTF-8 mark was cut off; otherwise the file's content is used as
  // it is.
  const Bytes content = text.size() < all.size() ? BytesOf(text) : file.content;
  return {.finish = [content](const IAssetSource&) { return std::make_shared<TextAsset>(content); }};
}

/// `make` gives the asset of a document, which may refer to others.
AssetFormat::Decoded DecodeDocument(const AssetFormat::File& file,
                                    Value (*make)(std::shared_ptr<const StoredDocument>, const IAssetSource&)) {
  // Parsing happens here, so the references are known before anything is made and
  // `AssetLoad::Prepare` can read them ahead. The closure shares the document and keeps it alive
  // until the asset is finished.
  auto document = std::make_shared<const StoredDocument>(ViewOf(file.content), file.key);
  AssetFormat::Decoded decoded;
  for (auto& reference : document->References()) decoded.needs.push_back({std::move(reference.key), reference.type});
  decoded.finish = [document, make](const IAssetSource& source) { return make(document, source); };
  return decoded;
}
AssetFormat::Decoded DecodeTemplate(const AssetFormat::File& file) {
  return DecodeDocument(file, [](std::shared_ptr<const StoredDocument> document, const IAssetSource& source) -> Value {
    return document->MakeTemplate(source);
  });
}
AssetFormat::Decoded DecodeAsset(const AssetFormat::File& file) {
  return DecodeDocument(file, [](std::shared_ptr<const StoredDocument> document, const IAssetSource& source) {
    return document->MakeObject(TypeOf<Object>(), source);
  });
}
AssetFormat::Decoded DecodeScene(const AssetFormat::File& file) {
  // The scene just takes the document and asks the source for nothing, though its references are
  // still listed as needs.
  return DecodeDocument(file, [](std::shared_ptr<const StoredDocument> document, const IAssetSource&) -> Value {
    return std::make_shared<StoredScene>(std::move(document));
  });
}

// The order counts: `Find` takes the first format that fits, and `TypesOfFile` lists types in this
// order. The empty ending of the text format matches every file.
const AssetFormat::Adder formats[] = {
    AssetFormat::Adder({.type = &TypeOf<SceneObject>(), .endings = {".template"}, .decode = &DecodeTemplate}),
    AssetFormat::Adder(
        {.type = &TypeOf<DataAsset>(), .endings = {".asset"}, .decode = &DecodeAsset, .fileTellsType = true}),
    AssetFormat::Adder({.type = &TypeOf<StoredScene>(), .endings = {".scene"}, .decode = &DecodeScene}),
    AssetFormat::Adder({.type = &TypeOf<TextAsset>(), .endings = {""}, .decode = &DecodeText})};

}  // namespace

bool AssetFormat::HasEnding(std::string_view file, std::string_view ending) {
  // The size is compared first because the subtraction would wrap around for a file name shorter
  // than the ending.
  return file.size() >= ending.size() && Unicode::EqualsIgnoreCase(file.substr(file.size() - ending.size()), ending);
}

void AssetFormat::Add(AssetFormat format) { All().push_back(std::move(format)); }

const AssetFormat* AssetFormat::Find(std::string_view key, const TypeInfo& type) {
  const AssetFormat* plain = nullptr;  // any file can be read as text, which is only wanted when nothing else fits
  for (const AssetFormat& format : All()) {
    // A format fits when its type is the wanted one or a more special one. An ".asset" file is
    // also tried for any type derived from `Object`, since its format can't tell the type
    // beforehand.
    const bool fits = type.Accepts(*format.type) || (format.fileTellsType && TypeOf<Object>().Accepts(type));
    if (!fits || !IsFor(format, key)) continue;
    if (format.type != &TypeOf<TextAsset>()) return &format;
    plain = &format;
  }
  return plain;
}

std::vector<const TypeInfo*> AssetFormat::TypesOfFile(std::string_view key) {
  std::vector<const TypeInfo*> types;
  for (const AssetFormat& format : All()) {
    if (format.type != &TypeOf<TextAsset>() && IsFor(format, key)) types.push_back(format.type);
  }
  // Text comes last, whenever its format was added, so it is the first choice just for files that
  // no other format reads. The list is never empty.
  types.push_back(&TypeOf<TextAsset>());
  return types;
}

}  // namespace Engine
