using System.Collections.Generic;
using System.Linq;

namespace System.IO {
  public abstract class FileSystemInfo {
    string _given;

    internal FileSystemInfo(string path) { Place(path); }

    public virtual string FullName { get; private set; }
    public virtual string Name => FullName == "/" ? "/" : Path.GetFileName(FullName.TrimEnd('/'));
    public string Extension => Path.GetExtension(FullName);
    public abstract bool Exists { get; }
    /// All bits are set when there is no such file.
    public FileAttributes Attributes {
      get => File.Exists(FullName) || Directory.Exists(FullName) ? File.GetAttributes(FullName) : (FileAttributes)(-1);
      set => File.SetAttributes(FullName, value);
    }
    public DateTime LastWriteTime {
      get => File.GetLastWriteTime(FullName);
      set => File.SetLastWriteTime(FullName, value);
    }
    public DateTime LastWriteTimeUtc {
      get => File.GetLastWriteTimeUtc(FullName);
      set => File.SetLastWriteTimeUtc(FullName, value);
    }
    public DateTime LastAccessTime {
      get => File.GetLastAccessTime(FullName);
      set => File.SetLastAccessTime(FullName, value);
    }
    public DateTime LastAccessTimeUtc {
      get => File.GetLastAccessTimeUtc(FullName);
      set => File.SetLastAccessTimeUtc(FullName, value);
    }
    public DateTime CreationTime { get => LastWriteTime; set => LastWriteTime = value; }
    public DateTime CreationTimeUtc { get => LastWriteTimeUtc; set => LastWriteTimeUtc = value; }
    public abstract void Delete();
    /// Nothing is remembered, so there is nothing to do.
    public void Refresh() {}
    public override string ToString() => _given;

    internal void Place(string path) { FullName = Path.GetFullPath(_given = path); }
  }

  public sealed class FileInfo : FileSystemInfo {
    public FileInfo(string fileName) : base(fileName) {}

    public long Length => Disk.Size(FullName);
    public DirectoryInfo Directory => new DirectoryInfo(DirectoryName);
    public string DirectoryName => Path.GetDirectoryName(FullName);
    public bool IsReadOnly { get => Disk.IsReadOnly(FullName); set => Disk.SetReadOnly(FullName, value); }
    public override bool Exists => File.Exists(FullName);
    public override void Delete() => File.Delete(FullName);

    public FileStream Create() => File.Create(FullName);
    public FileStream Open(FileMode mode) => File.Open(FullName, mode);
    public FileStream Open(FileMode mode, FileAccess access) => File.Open(FullName, mode, access);
    public FileStream Open(FileMode mode, FileAccess access, FileShare share) =>
        File.Open(FullName, mode, access, share);
    public FileStream OpenRead() => File.OpenRead(FullName);
    public FileStream OpenWrite() => File.OpenWrite(FullName);
    public StreamReader OpenText() => File.OpenText(FullName);
    public StreamWriter CreateText() => File.CreateText(FullName);
    public StreamWriter AppendText() => File.AppendText(FullName);

    public FileInfo CopyTo(string destFileName) => CopyTo(destFileName, false);
    public FileInfo CopyTo(string destFileName, bool overwrite) {
      File.Copy(FullName, destFileName, overwrite);
      return new FileInfo(destFileName);
    }

    public void MoveTo(string destFileName) {
      File.Move(FullName, destFileName);
      Place(destFileName);
    }
  }

  public sealed class DirectoryInfo : FileSystemInfo {
    public DirectoryInfo(string path) : base(path) {}

    public DirectoryInfo Parent => Directory.GetParent(FullName);
    public DirectoryInfo Root => new DirectoryInfo("/");
    public override bool Exists => Directory.Exists(FullName);
    public void Create() => Disk.CreateFolders(FullName);
    public DirectoryInfo CreateSubdirectory(string path) => Directory.CreateDirectory(Path.Combine(FullName, path));
    public override void Delete() => Delete(false);
    public void Delete(bool recursive) => Directory.Delete(FullName, recursive);

    public void MoveTo(string destDirName) {
      Directory.Move(FullName, destDirName);
      Place(destDirName);
    }

    public FileInfo[] GetFiles() => GetFiles("*");
    public FileInfo[] GetFiles(string searchPattern) => GetFiles(searchPattern, 0);
    public FileInfo[] GetFiles(string searchPattern, SearchOption searchOption) =>
        EnumerateFiles(searchPattern, searchOption).ToArray();
    public DirectoryInfo[] GetDirectories() => GetDirectories("*");
    public DirectoryInfo[] GetDirectories(string searchPattern) => GetDirectories(searchPattern, 0);
    public DirectoryInfo[] GetDirectories(string searchPattern, SearchOption searchOption) =>
        EnumerateDirectories(searchPattern, searchOption).ToArray();
    public FileSystemInfo[] GetFileSystemInfos() => GetFileSystemInfos("*");
    public FileSystemInfo[] GetFileSystemInfos(string searchPattern) =>
        GetDirectories(searchPattern).Concat<FileSystemInfo>(GetFiles(searchPattern)).ToArray();

    public IEnumerable<FileInfo> EnumerateFiles() => EnumerateFiles("*");
    public IEnumerable<FileInfo> EnumerateFiles(string searchPattern) => EnumerateFiles(searchPattern, 0);
    public IEnumerable<FileInfo> EnumerateFiles(string searchPattern, SearchOption searchOption) =>
        Directory.GetFiles(FullName, searchPattern, searchOption).Select(path => new FileInfo(path));
    public IEnumerable<DirectoryInfo> EnumerateDirectories() => EnumerateDirectories("*");
    public IEnumerable<DirectoryInfo> EnumerateDirectories(string searchPattern) =>
        EnumerateDirectories(searchPattern, 0);
    public IEnumerable<DirectoryInfo> EnumerateDirectories(string searchPattern, SearchOption searchOption) =>
        Directory.GetDirectories(FullName, searchPattern, searchOption).Select(path => new DirectoryInfo(path));
  }
}
