/*
 * Compiles C# sources and checks what Image::Read and Image::Decode make of the result.
 * SampleImage looks up the types, members and instructions of an intact assembly. Copy keeps such
 * an assembly's bytes together with views into them, so that a test can change one table cell,
 * signature, instruction or exception clause in place. FaultOf then reads and decodes everything
 * and returns the error's message, which has to name the damage.
 */
#include "engine/cil/image.h"

#include <gmock/gmock.h>

#include "engine/cil/decoder.h"
#include "engine/cil/executable.h"
#include "support/csharp.h"

namespace Engine::Cil {
namespace {

using namespace std::string_view_literals;
using testing::ElementsAre;
using testing::HasSubstr;

// Compiled once and shared by the tests of a process, which change only copies of it.
const std::string& Sample() {
  static const std::string bytes = CompileFiles("-unsafe -optimize+ tests/engine/cil/Sample.cs");
  return bytes;
}

template <class T>
const T& Named(std::span<const T> members, std::string_view name) {
  const auto found = std::ranges::find(members, name, &T::name);
  if (found == members.end()) throw std::runtime_error(fmt::format("There is no {}.", name));
  return *found;
}

class SampleImage : public testing::Test {
 protected:
  Body BodyOf(std::string_view name) { return image->Decode(Named(keeper.methods, name)); }

  // Has to stay the first member: the two references after it are initialised from it and point
  // into it.
  const std::shared_ptr<const Image> image = Image::Read(Sample());
  const TypeDef& cage = *image->Find("Zoo.Cage`1");
  const TypeDef& keeper = *image->Find("Zoo.Keeper");
};

TEST_F(SampleImage, HasItsTypes) {
  EXPECT_EQ(image->Name(), "guest");
  EXPECT_EQ(image->EntryPoint(), &Named(keeper.methods, "Main"));
  // The pseudo type that each module has for its globals isn't listed.
  EXPECT_EQ(image->Find("<Module>"), nullptr);
  EXPECT_EQ(image->Find("Zoo.Cage`1+Size")->owner, &cage);
  EXPECT_EQ(image->Find("Zoo.Cage`1+Size")->base->name, "System.Enum");

  const TypeDef* source = image->Find("Zoo.ISource`1");
  EXPECT_EQ(source->typeParameters[0].variance, TypeParameter::Variance::Out);
  // !0 stands for the first type parameter of the type, and !!0 further below for the first one of
  // the method.
  EXPECT_EQ(ToText(*cage.interfaces[0]), "Zoo.ISource`1[!0]");
  EXPECT_EQ(cage.interfaces[0]->definition, source);
  EXPECT_EQ(cage.overrides[0].body->name, "Zoo.ISource<T>.Next");
  EXPECT_EQ(cage.overrides[0].declaration->name, "Next");
  EXPECT_EQ(cage.attributes[0].constructor->owner->name, "System.ObsoleteAttribute");
  // The suffix sv keeps the text's full length; without it, it would end at the first zero byte.
  EXPECT_EQ(cage.attributes[0].arguments, "\1\0\3old\0\0"sv);
}

TEST_F(SampleImage, HasItsMembers) {
  EXPECT_EQ(Named(cage.fields, "Bars").constant->bytes, "\xFE\xFF");
  EXPECT_EQ(ToText(*Named(cage.fields, "_walks").type), "System.Collections.Generic.List`1+Enumerator[!0][][,]");
  EXPECT_EQ(image->Find("<PrivateImplementationDetails>")->fields[0].data.substr(0, 8), "\1\0\0\0\2\0\0\0"sv);

  const MethodDef& feed = Named(cage.methods, "Feed");
  EXPECT_EQ(ToText(feed.signature), "(!0&, !!0&, System.String)");
  EXPECT_TRUE(feed.parameters[1].isOut);
  // Text constants stay as raw UTF-16 bytes, two for each of these letters.
  EXPECT_EQ(feed.parameters[2].defaultValue->bytes, "h\0i\0"sv);

  const PropertyDef& count = Named(cage.properties, "Count");
  // The property counts as public although its setter is private.
  EXPECT_EQ(count.access, Access::Public);
  EXPECT_EQ(count.setter->access, Access::Private);
  EXPECT_EQ(Named(cage.events, "Opened").remove->name, "remove_Opened");
}

TEST_F(SampleImage, SpellsOutAbbreviations) {
  const std::vector<Instruction> code = BodyOf("Pick").instructions;
  // Short forms of an instruction come out as the general one, with the argument's index as its
  // number.
  EXPECT_EQ(code[1].opcode, Opcode::LoadArgument);
  EXPECT_EQ(code[1].number, 1);
  EXPECT_EQ(code[2].type->name, "System.UInt32");
  EXPECT_EQ(code[3].number, 70000);
  EXPECT_EQ(code[4].relation, Relation::LessOrEqual);
  EXPECT_TRUE(code[4].isUnsigned);
  EXPECT_TRUE(code[5].text == u"many");
  // A branch holds the index of its target in this list, not an offset in bytes, so it can be used
  // as a subscript.
  EXPECT_EQ(code[code[4].number].opcode, Opcode::ArgumentAddress);
  EXPECT_EQ(code[8].opcode, Opcode::CallVirtual);
  EXPECT_EQ(code[8].type->name, "System.Int32");
}

TEST_F(SampleImage, PutsInnerClausesFirst) {
  std::vector<Clause::Kind> kinds;
  for (const Clause& clause : BodyOf("Guard").clauses) kinds.push_back(clause.kind);
  // The order matters because the clauses are searched from the first on, and an inner one has to
  // be found before those around it.
  EXPECT_THAT(kinds, ElementsAre(Clause::Kind::Filter, Clause::Kind::Catch, Clause::Kind::Finally));
}

TEST_F(SampleImage, LeavesUnsafeCodeToBeRefusedWhereItIsUsed) {
  // Reading the image doesn't fail on such a parameter; its type is only marked, so the rest of
  // the assembly remains usable.
  EXPECT_EQ(Named(keeper.methods, "Peek").signature.parameters[0]->form, Type::Form::Unsupported);
}

/// A copy of the sample, and the places in it.
struct Copy {
  // The order of these members matters: the executable views these bytes, and the metadata views
  // the executable. The bytes must therefore never change their length or move.
  std::string bytes = Sample();
  const Executable executable{bytes};
  const Metadata metadata{executable.metadata};

  void Write(std::string_view place, std::string_view with) {
    // The place is a view into the bytes, so the distance between the pointers is its offset.
    with.copy(&bytes[place.data() - bytes.data()], with.size());
  }
  // Replaces as many bytes as it inserts, so that everything behind stays where it is; both texts
  // should have the same length.
  void Replace(std::string_view old, std::string_view with) { bytes.replace(bytes.find(old), with.size(), with); }
  void Set(Token row, size_t column, uint32_t value) {
    const std::string_view cell = metadata.Cell(row, column);
    // Cells are two or four bytes wide, depending on the table sizes. The low bytes of the value
    // come first in memory, as they do in the file, so a narrow cell gets the low half.
    Write(cell, {reinterpret_cast<char*>(&value), cell.size()});
  }

  Token Row(Table table, size_t column, std::string_view name) const {
    // Rows are counted from 1, as row 0 means none.
    for (uint32_t row = 1; row <= metadata.Count(table); ++row) {
      if (metadata.Name({table, row}, column) == name) return {table, row};
    }
    throw std::runtime_error(fmt::format("There is no {}.", name));
  }
  Token Method(std::string_view name) const { return Row(Table::MethodDef, 3, name); }
  RawBody BodyOf(std::string_view name) const { return RawBody(executable.At(metadata.Number(Method(name), 0))); }

  // Overwrites only the beginning; the rest of the old code stays behind it.
  void SetCode(std::string_view code) { Write(BodyOf("Pick").code, code); }
  /// Of a field whose signature has room.
  void SetType(std::string_view type) { Write(metadata.Blob(Row(Table::Field, 1, "_walks"), 2).substr(1), type); }
  /// The low byte of one of its numbers: kind, protected offset and length, the handler's offset and length, type or filter.
  void SetClause(size_t clause, size_t number, uint8_t value) {
    const RawBody body = BodyOf("Guard");
    // A wide clause has six numbers of four bytes, and a narrow one packs them into 12 bytes at
    // these offsets. The handler's length, number 4, of clause 1 is thus at 24 + 16 = 40 or at 12
    // + 7 = 19.
    const size_t narrow[] = {0, 2, 4, 5, 7, 8};
    Write(body.clauses.substr(body.hasWideClauses ? clause * 24 + number * 4 : clause * 12 + narrow[number]),
          std::string(1, static_cast<char>(value)));
  }
};

// Returns an empty text for an intact image. Methods are decoded one by one because damage in
// their code isn't found by reading alone. Any other kind of exception passes through and fails
// the test.
std::string FaultOf(std::string_view bytes) {
  try {
    const auto image = Image::Read(bytes);
    for (const TypeDef& type : image->Types()) {
      for (const MethodDef& method : type.methods) {
        if (!method.code.empty()) image->Decode(method);
      }
    }
    return "";
  } catch (const BadImageFormatException& error) {
    return fmt::format("{}", error.Message());
  }
}

TEST(DamagedImage, IsAClearError) {
  using enum Table;
  // Each case pairs a part of the message with one change, from the file's frame over tables and
  // signatures to code and clauses. For example, the bytes 2B FF are a two-byte jump by -1 from
  // its own end, so it leads to offset 1, the middle of itself. The value 1 << 2 | 3 refers to row
  // 1 of TypeRef, and written into that same row it makes the type lie within itself.
  const std::pair<const char*, void (*)(Copy&)> damages[] = {
      {"The file is no assembly.", [](auto& f) { f.bytes[0] = 'X'; }},
      {"The file is cut off.", [](auto& f) { f.bytes[0x3F] = '\xFF'; }},
      {"lacks its signature", [](auto& f) { f.Replace("BSJB", "BSJC"); }},
      {"has no tables", [](auto& f) { f.Replace("#~", "#-"); }},
      {"Row 2 of the table TypeDef points outside a heap.", [](auto& f) { f.Set({TypeDef, 2}, 1, 0xFFFF); }},
      {"points at a row that doesn't exist", [](auto& f) { f.Set({TypeDef, 2}, 3, 0xFF00); }},
      {"points at a row that doesn't exist", [](auto& f) { f.Set({TypeDef, 2}, 3, 7); }},
      {"has a list out of order", [](auto& f) { f.Set({TypeDef, 4}, 5, 1); }},
      {"has a list out of order", [](auto& f) { f.Set(f.Method("Peek"), 5, 0xFFF); }},
      {"stands for no type", [](auto& f) { f.Set({InterfaceImpl, 1}, 1, 0); }},
      {"nested too deeply, or in themselves",
       [](auto& f) { f.Set({NestedClass, 1}, 1, f.metadata.Number({NestedClass, 1}, 0)); }},
      {"nested too deeply, or in themselves", [](auto& f) { f.Set({TypeRef, 1}, 0, 1 << 2 | 3); }},
      {"Zoo.Cage`1 is defined twice.", [](auto& f) { f.Replace("Keeper", "Cage`1"); }},
      {"Keeper lacks a base class.", [](auto& f) { f.Set(f.Row(TypeDef, 1, "Keeper"), 3, 0); }},
      {"isn't sorted", [](auto& f) { f.Set({CustomAttribute, 2}, 0, 0); }},
      {"A constant doesn't fit its type.", [](auto& f) { f.Set({Constant, 1}, 0, 0x0A); }},
      {"A type parameter is malformed.", [](auto& f) { f.Set({GenericParam, 1}, 0, 5); }},
      {"has no parameter 9", [](auto& f) { f.Set({Param, 1}, 1, 9); }},
      {"is no method of its type", [](auto& f) { f.Set({MethodImpl, 1}, 1, f.Method("Main").row << 1); }},
      {"is an accessor in another type", [](auto& f) { f.Set({MethodSemantics, 1}, 1, f.Method("Main").row); }},
      {"Zoo.Keeper.Pick is static, but", [](auto& f) { f.Set(f.Method("Pick"), 2, 0); }},
      {"lies in no section", [](auto& f) { f.Set({FieldRva, 1}, 0, 0x7000'0000); }},

      {"unknown code 0x17", [](auto& f) { f.SetType("\x17"); }},
      {"refers to another", [](auto& f) { f.SetType("\x12\x06"); }},
      {"The token 0x0200001f stands for no type.", [](auto& f) { f.SetType("\x12\x7C"); }},
      {"A signature is cut off.", [](auto& f) { f.SetType("\x15\x12\x05\xDF\xFF\xFF\xFF"); }},
      {"the rank 99", [](auto& f) { f.SetType("\x14\x08\x63"); }},

      {"Zoo.Keeper.Pick: There is no instruction 0x24.", [](auto& f) { f.SetCode("\x24"); }},
      {"There is no argument 2.", [](auto& f) { f.SetCode("\x04"); }},
      {"There is no variable 0.", [](auto& f) { f.SetCode("\x06"); }},
      {"No instruction begins at 0x1.", [](auto& f) { f.SetCode("\x2B\xFF"); }},
      {"No instruction begins at", [](auto& f) { f.SetCode("\x2B\x80"); }},
      {"The code is cut off.", [](auto& f) { f.SetCode("\x45\xFF\xFF\xFF\xFF"); }},
      {"stands for no string", [](auto& f) { f.SetCode("\x72\2\0\0\x70"sv); }},
      {"stands for no method", [](auto& f) { f.SetCode("\x28\1\0\0\4"sv); }},
      {"stands for no field", [](auto& f) { f.SetCode("\x7B\xFF\0\0\4"sv); }},
      {"nop can't be constrained.", [](auto& f) { f.SetCode("\xFE\x16\1\0\0\1\0"sv); }},
      {"The code runs off its end.", [](auto& f) { f.SetCode(std::string(f.BodyOf("Pick").code.size(), '\0')); }},
      {"A method's body is cut off.", [](auto& f) { f.Write(f.BodyOf("Guard").whole.substr(7), "\x7F"); }},
      {"unknown kind 3", [](auto& f) { f.SetClause(0, 0, 3); }},
      {"is empty", [](auto& f) { f.SetClause(0, 2, 0); }},
      {"No instruction begins at", [](auto& f) { f.SetClause(0, 4, 0xFF); }},
      {"Two blocks overlap.", [](auto& f) { f.SetClause(0, 2, 16); }},
      {"doesn't lie beside", [](auto& f) { f.SetClause(0, 5, 0); }},
  };
  // The sample has to be faultless first, or a case could succeed through a fault that was there
  // before.
  ASSERT_EQ(FaultOf(Sample()), "");
  for (size_t i = 0; i < std::size(damages); ++i) {
    // A new copy for each case, so that damages don't add up.
    Copy file;
    damages[i].second(file);
    EXPECT_THAT(FaultOf(file.bytes), HasSubstr(damages[i].first)) << "case " << i;
  }
}

TEST(DamagedImage, IsRefusedWhereverItIsCut) {
  // Every thirteenth length is tried, from the empty file on. Each has to end in the reader's own
  // error, not in a crash or another exception.
  for (size_t size = 0; size < Sample().size(); size += 13) EXPECT_NE(FaultOf(Sample().substr(0, size)), "") << size;
}

TEST(HostileImage, CannotNestTypesWithoutEnd) {
  std::string brackets;
  // The compiler takes an array nested a hundred times, so the limit has to come from the reader,
  // as an ordinary error.
  for (int i = 0; i < 100; ++i) brackets += "[]";
  EXPECT_THAT(FaultOf(CompileSource("class A { int" + brackets + " a; }")), HasSubstr("nested too deeply"));
}

TEST(HostileImage, CannotMultiplyItsSizeBySharing) {
  std::string source = "class A { static int a; void Long() {";
  for (int i = 0; i < 2000; ++i) source += "a++;";
  source += "}";
  for (int i = 0; i < 1000; ++i) source += fmt::format("void Short{}() {{}}", i);
  // The other two members are still built from the bytes given here, by their default
  // initialisers.
  Copy file{CompileSource(source + "}")};
  ASSERT_EQ(FaultOf(file.bytes), "");

  // Lets every method share the long body. The file doesn't grow, but decoding each method on its
  // own would unpack 2000 increments more than a thousand times, over two million in all, so the
  // reader has to limit the total.
  const uint32_t address = file.metadata.Number(file.Method("Long"), 0);
  for (uint32_t row = 1; row <= file.metadata.Count(Table::MethodDef); ++row)
    file.Set({Table::MethodDef, row}, 0, address);
  EXPECT_THAT(FaultOf(file.bytes), HasSubstr("far more than it holds"));
}

}  // namespace
}  // namespace Engine::Cil
