using System;
using System.Collections.Generic;
using System.IO;

namespace App.Main {

/// <summary>Files, folders and what their names consist of.</summary>
public static class IOExtension {
  /// <summary>Makes the folder for a file, and returns the file's path.</summary>
  public static string CreateDirIfNotExists4FilePath(this string path) {
    string folder = Path.GetDirectoryName(path);
    if (!string.IsNullOrEmpty(folder)) folder.CreateDirIfNotExists();
    return path;
  }
  public static string CreateDirIfNotExists(this string dirFullPath) {
    Directory.CreateDirectory(dirFullPath);
    return dirFullPath;
  }
  public static void MakeFileDirectoryExist(string path) => path.CreateDirIfNotExists4FilePath();
  public static void MakeDirectoryExist(string path) => path.CreateDirIfNotExists();

  /// <summary>Deletes a folder with all that is in it.</summary>
  public static void DeleteDirIfExists(this string dirFullPath) {
    if (Directory.Exists(dirFullPath)) Directory.Delete(dirFullPath, true);
  }
  /// <summary>Leaves an empty folder, whether there was one or not.</summary>
  public static void EmptyDirIfExists(this string dirFullPath) {
    dirFullPath.DeleteDirIfExists();
    dirFullPath.CreateDirIfNotExists();
  }
  /// <summary>Deletes a file, and says whether there was one.</summary>
  public static bool DeleteFileIfExists(this string fileFullPath) {
    if (!File.Exists(fileFullPath)) return false;
    File.Delete(fileFullPath);
    return true;
  }
  /// <summary>The files of a folder whose names end with <c>suffix</c>, in whatever letter case; then, with
  /// <c>isRecursive</c>, those of each folder in it.</summary>
  public static List<string> GetDirSubFilePathList(this string dirABSPath, bool isRecursive = true, string suffix = "") {
    var found = new List<string>();
    foreach (string file in Directory.GetFiles(dirABSPath))
      if (string.IsNullOrEmpty(suffix) || file.EndsWith(suffix, StringComparison.CurrentCultureIgnoreCase))
        found.Add(file);
    if (isRecursive)
      foreach (string folder in Directory.GetDirectories(dirABSPath))
        found.AddRange(folder.GetDirSubFilePathList(true, suffix));
    return found;
  }
  /// <summary>Would show a folder to the user; devices can't.</summary>
  public static void OpenFolder(string path) {}

  public static string CombinePath(this string selfPath, string toCombinePath) => Path.Combine(selfPath, toCombinePath);
  /// <summary>Without white space around it, and with "/" for each backslash.</summary>
  public static string MakePathStandard(this string path) => WithSlashes(path.Trim());

  // These make the path standard first. A path without what they look for is taken as a whole, or has no folder.

  /// <summary>The path up to its last "/".</summary>
  public static string GetDirectoryName(string fileName) => Before(fileName.MakePathStandard(), "/") ?? "";
  /// <summary>What follows the last <c>separator</c>.</summary>
  public static string GetFileName(string path, string separator) => After(path.MakePathStandard(), separator);
  public static string GetFileNameWithoutExtention(string fileName, string separator) =>
      GetFilePathWithoutExtention(GetFileName(fileName, separator));
  /// <summary>The path up to its last ".".</summary>
  public static string GetFilePathWithoutExtention(string fileName) => Before(fileName, ".") ?? fileName;
  public static string GetPathParentFolder(this string path) =>
      string.IsNullOrEmpty(path) ? "" : Path.GetDirectoryName(path);

  // The same for paths that may have backslashes, but no white space around them.
  public static string GetFileName(this string absOrAssetsPath) => After(WithSlashes(absOrAssetsPath), "/");
  public static string GetFileNameWithoutExtend(this string absOrAssetsPath) =>
      GetFilePathWithoutExtention(absOrAssetsPath.GetFileName());
  /// <summary>The end of the name with its dot: ".png".</summary>
  /// <exception cref="ArgumentOutOfRangeException">The name has no dot.</exception>
  public static string GetFileExtendName(this string absOrAssetsPath) =>
      absOrAssetsPath.Substring(absOrAssetsPath.LastIndexOf(".", StringComparison.Ordinal));
  public static string GetDirPath(this string absOrAssetsPath) => Before(WithSlashes(absOrAssetsPath), "/") ?? "";
  /// <summary>The last name in the path, whether a "/" follows it or not.</summary>
  public static string GetLastDirName(this string absOrAssetsPath) {
    string[] names = WithSlashes(absOrAssetsPath).Split('/');
    return names[names.Length - (absOrAssetsPath.EndsWith("/", StringComparison.Ordinal) ? 2 : 1)];
  }

  static string WithSlashes(string path) => path.Replace('\\', '/');
  static string Before(string text, string last) {
    int place = text.LastIndexOf(last, StringComparison.Ordinal);
    return place < 0 ? null : text.Substring(0, place);
  }
  static string After(string text, string last) {
    int place = text.LastIndexOf(last, StringComparison.Ordinal);
    return place < 0 ? text : text.Substring(place + last.Length);
  }
}

}
