#pragma once

#include "engine/content/stored_document.h"

namespace Engine {

/// The file of a scene after it was read. Each load of the scene makes new objects of it.
class StoredScene : public Object {
  REFLECT()
 public:
  HIDDEN explicit StoredScene(std::shared_ptr<const StoredDocument> document) : _document(std::move(document)) {}
  HIDDEN const StoredDocument& Document() const { return *_document; }

 private:
  std::shared_ptr<const StoredDocument> _document;
};

}  // namespace Engine
