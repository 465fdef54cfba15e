/*
 * Packs entries into an archive, serves it, and returns a catalog resource whose checksum, size
 * and address are derived from the very bytes served. Both Publish methods end in PublishFile, so
 * catalog and server agree until a test changes one of them.
 */
#pragma once

#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "host/subapps/catalog/bundle_sub_app_data_model.h"
#include "support/make_archive.h"
#include "support/web_server.h"

namespace App::Main {

/// Serves archives, and tells of each what a catalog says of it.
///
///     PackageServer server;
///     model->DefaultResource = server.Publish("/main.zip", {{"entries.json", "[]"}});
class PackageServer : public WebServer {
 public:
  using Text = Engine::Text;
  using Model = BundleSubAppDataModel;
  using Entries = std::initializer_list<std::pair<Text, Text>>;

  static Text Archive(Entries entries) {
    const Engine::TemporaryFolder folder;
    Engine::MakeArchive(folder / "archive", entries);
    // The bytes have to be read before the return, since the temporary folder lives only as long
    // as this call.
    return Engine::ViewOf(Engine::Files::ReadAll(folder / "archive"));
  }
  Model::ResourceModelPtr Publish(std::string_view path, Entries entries) {
    return PublishFile(path, Archive(entries));
  }
  Model::ResourceModelPtr PublishFile(std::string_view path, const Text& body) {
    Serve(path, {.body = body});
    auto resource = std::make_shared<Model::ResourceModel>();
    // Takes the length from the Text and looks for no terminator, since an archive may contain
    // zero bytes.
    const std::span bytes(reinterpret_cast<const uint8_t*>(body.CString()), body.Length());
    resource->FileHash = Engine::Digest::Hex(Engine::Digest::Of(Engine::Digest::Kind::Md5, bytes).Span());
    resource->FileSize = static_cast<int64_t>(body.Length());
    resource->DownloadUrls = {Url(path)};
    return resource;
  }
  Model::KeyResourceModelPtr Publish(std::string_view path, const Text& key, Entries entries) {
    return Model::KeyResourceModel::From(key, Publish(path, entries));
  }
};

}  // namespace App::Main
