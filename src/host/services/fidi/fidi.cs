#if !REFERENCE
// Games that were compiled when the host had an option of its own still use these.
using OldOption = Lumora.Corla.SearchOption;
using SearchOption = System.IO.SearchOption;

namespace Lumora.Corla {
enum SearchOption { TopDirectoryOnly, AllDirectories }
}

namespace Pivra {

partial class FiDi {
  internal static string[] GetDirectories(string path, string searchPattern, OldOption option, PathType pathType) =>
      GetDirectories(path, searchPattern, (SearchOption)option, pathType);
  internal static string[] GetFiles(string path, string searchPattern, OldOption option, PathType pathType) =>
      GetFiles(path, searchPattern, (SearchOption)option, pathType);
}

}
#endif
