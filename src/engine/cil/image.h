#pragma once

#include <array>
#include <functional>
#include <memory>

#include "engine/cil/body.h"
#include "engine/cil/definitions.h"
#include "engine/core/exception.h"

namespace Engine::Cil {

ENGINE_ERROR(System, BadImageFormatException, Exception)

/// One assembly in the standard intermediate language (ECMA-335). Its bytes aren't trusted, and everything in them is
/// checked.
///
///     auto image = Image::Read(ViewOf(bytes));
///     Body body = image->Decode(*image->EntryPoint());
///
/// An image never changes once it is read, so threads and domains may share it. All that it returns stays valid as long
/// as the image.
class Image {
 public:
  /// Keeps a copy of the bytes. `BadImageFormatException` says what is wrong with them. The file may declare types
  /// that somebody else defines: code refers to those for which `isElsewhere(fullName)` holds by their names alone, as
  /// if another assembly had them.
  using Filter = std::function<bool(std::string_view fullName)>;
  static std::shared_ptr<const Image> Read(std::string_view bytes, const Filter& isElsewhere = nullptr);
  virtual ~Image() = default;

  virtual std::string_view Name() const = 0;
  virtual std::array<uint32_t, 4> Version() const { return {}; }
  virtual const std::span<const Attribute>* Attributes() const { return nullptr; }  ///< Those of the assembly itself.
  virtual std::span<const TypeDef> Types() const = 0;  ///< In the file's order, without "<Module>".
  virtual const TypeDef* Find(std::string_view fullName) const = 0;
  virtual const MethodDef* EntryPoint() const = 0;  ///< Null in a library.
  virtual std::span<const Resource> Resources() const { return {}; }
  /// Whether the method's code is from this file. Holds for copies of its definition, too.
  virtual bool HasCodeOf(const MethodDef&) const { return false; }

  /// The code of one of its methods that has some; `BadImageFormatException` when it is malformed.
  virtual Body Decode(const MethodDef& method) const = 0;
};

}  // namespace Engine::Cil
