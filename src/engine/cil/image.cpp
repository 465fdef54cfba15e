/*
 * Puts an assembly's bytes and the contents read from them behind the Image interface. Image::Read
 * builds a FileImage, whose constructor does the reading. Later calls hand out what `_contents`
 * holds, while Decode works out a method's body anew on each call.
 */
#include "engine/cil/image.h"

#include "engine/cil/contents.h"
#include "engine/cil/decoder.h"

namespace Engine::Cil {
namespace {

class FileImage final : public Image {
 public:
  FileImage(std::string_view bytes, const Filter& isElsewhere)
      : _file(bytes), _storage(bytes.size()), _contents(_file, _storage, isElsewhere) {}

  std::string_view Name() const override { return _contents.name; }
  std::array<uint32_t, 4> Version() const override { return _contents.version; }
  const std::span<const Attribute>* Attributes() const override { return &_contents.attributes; }
  std::span<const TypeDef> Types() const override { return _contents.types; }
  const TypeDef* Find(std::string_view fullName) const override {
    const auto found = _contents.typesByName.find(fullName);
    return found == _contents.typesByName.end() ? nullptr : found->second;
  }
  const MethodDef* EntryPoint() const override { return _contents.entryPoint; }
  std::span<const Resource> Resources() const override { return _contents.resources; }
  bool HasCodeOf(const MethodDef& method) const override {
    // `std::less` orders pointers into unrelated buffers too, where a plain `<` promises nothing.
    const std::less<const char*> isBefore;
    const char* code = method.code.data();
    return code && !isBefore(code, _file.data()) && isBefore(code, _file.data() + _file.size());
  }
  Body Decode(const MethodDef& method) const override { return Cil::Decode(method, _contents.tokens); }

 private:
  // Declared first because `_contents` is built from it and from `_storage`: members are made in
  // this order and destroyed in reverse.
  const std::string _file;
  Storage _storage;
  const Contents _contents;
};

}  // namespace

std::shared_ptr<const Image> Image::Read(std::string_view bytes, const Filter& isElsewhere) {
  return std::make_shared<FileImage>(bytes, isElsewhere);
}

}  // namespace Engine::Cil
