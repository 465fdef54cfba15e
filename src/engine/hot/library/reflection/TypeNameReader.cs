using System.Collections.Generic;

namespace System.Reflection {
  /// Reads "Zoo.Cage`1[[Zoo.Animal+Size, zoo]][]". Names of assemblies count for nothing, here as in code.
  sealed class TypeNameReader {
    readonly string _text;
    readonly bool _ignoresCase;
    int _at;

    public TypeNameReader(string text, bool ignoresCase) {
      _text = text;
      _ignoresCase = ignoresCase;
    }

    /// Null for a name that is malformed or means nothing.
    public Type ReadWhole() {
      Type type = Read();
      return _at == _text.Length || Take(',') ? type : null;
    }

    Type Read() {
      Type type = Find(ReadUntil("[],&").Trim());
      if (type == null) return null;
      if (type.IsGenericTypeDefinition && Take('[')) type = ReadArguments(type);
      while (type != null && Take('[')) {
        int rank = 1;
        while (Take(',')) rank++;
        type = !Take(']') ? null : rank == 1 ? type.MakeArrayType() : type.MakeArrayType(rank);
      }
      return Take('&') ? type?.MakeByRefType() : type;
    }

    Type ReadArguments(Type open) {
      var arguments = new List<Type>();
      do {
        bool isQualified = Take('[');
        Type argument = Read();
        if (isQualified) ReadUntil("]");
        if (argument == null || (isQualified && !Take(']'))) return null;
        arguments.Add(argument);
      } while (Take(','));
      return Take(']') ? open.MakeGenericType(arguments.ToArray()) : null;
    }

    Type Find(string name) => Type.Find(name) ?? (!_ignoresCase ? null : Array.Find(
        Assembly.GuestTypes(), type => string.Equals(type.FullName, name, StringComparison.OrdinalIgnoreCase)));

    string ReadUntil(string ends) {
      int start = _at;
      while (_at < _text.Length && ends.IndexOf(_text[_at]) < 0) _at++;
      return _text.Substring(start, _at - start);
    }

    bool Take(char wanted) {
      if (_at == _text.Length || _text[_at] != wanted) return false;
      _at++;
      return true;
    }
  }
}
