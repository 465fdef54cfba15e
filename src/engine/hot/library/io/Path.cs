using System.Collections.Generic;

namespace System.IO {
  public static class Path {
    public static readonly char DirectorySeparatorChar = '/', AltDirectorySeparatorChar = '/';
    public static readonly char VolumeSeparatorChar = '/', PathSeparator = ':';

    public static char[] GetInvalidPathChars() => new[] {'\0'};
    public static char[] GetInvalidFileNameChars() => new[] {'\0', '/'};
    public static bool IsPathRooted(string path) => !string.IsNullOrEmpty(path) && path[0] == '/';
    public static string GetPathRoot(string path) => path == null ? null : IsPathRooted(path) ? "/" : "";

    public static string Combine(string path1, string path2) {
      Argument.NotNull(path1, nameof(path1));
      if (IsPathRooted(Argument.NotNull(path2, nameof(path2))) || path1 == "") return path2;
      return path2 == "" || path1[path1.Length - 1] == '/' ? path1 + path2 : path1 + "/" + path2;
    }

    public static string Combine(string path1, string path2, string path3) => Combine(Combine(path1, path2), path3);
    public static string Combine(string path1, string path2, string path3, string path4) =>
        Combine(Combine(path1, path2, path3), path4);
    public static string Combine(params string[] paths) {
      string all = "";
      foreach (string path in Argument.NotNull(paths, nameof(paths))) all = Combine(all, path);
      return all;
    }

    public static string GetFileName(string path) => path?.Substring(path.LastIndexOf('/') + 1);
    public static string GetFileNameWithoutExtension(string path) => ChangeExtension(GetFileName(path), null);
    public static bool HasExtension(string path) => !string.IsNullOrEmpty(GetExtension(path));
    public static string GetExtension(string path) =>
        path == null ? null : StemLength(path) < path.Length - 1 ? path.Substring(StemLength(path)) : "";

    public static string ChangeExtension(string path, string extension) {
      if (string.IsNullOrEmpty(path)) return path;
      return path.Substring(0, StemLength(path)) + (extension == null || extension.StartsWith(".") ? "" : ".") +
          extension;
    }

    public static string GetDirectoryName(string path) {
      if (path == "") throw new ArgumentException("The path is not of a legal form.");
      if (path == null || path == "/") return null;
      string folder = path.Substring(0, path.LastIndexOf('/') + 1).TrimEnd('/');
      return folder == "" ? GetPathRoot(path) : folder;
    }

    /// By the text alone: links aren't followed.
    public static string GetFullPath(string path) {
      if (!Disk.IsPath(Argument.NotNull(path, nameof(path)))) {
        throw new ArgumentException("The path is not of a legal form.");
      }
      var parts = new List<string>();
      foreach (string part in (IsPathRooted(path) ? path : Directory.GetCurrentDirectory() + "/" + path).Split('/')) {
        if (part == ".." && parts.Count > 0) parts.RemoveAt(parts.Count - 1);
        else if (part != "" && part != "." && part != "..") parts.Add(part);
      }
      return "/" + string.Join("/", parts) + (parts.Count > 0 && path.EndsWith("/") ? "/" : "");
    }

    public static string GetTempPath() => "/tmp/";
    public static string GetRandomFileName() => Guid.NewGuid().ToString("N").Substring(0, 11).Insert(8, ".");

    public static string GetTempFileName() {
      string path = GetTempPath() + "tmp" + Guid.NewGuid().ToString("N") + ".tmp";
      File.Open(path, FileMode.CreateNew).Dispose();
      return path;
    }

    static int StemLength(string path) =>
        path.LastIndexOf('.') > path.LastIndexOf('/') ? path.LastIndexOf('.') : path.Length;
  }
}
