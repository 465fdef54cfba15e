using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;
using System.Threading;
using System.Threading.Tasks;

static class Streams {
  /// Hands out a byte at a time, so that every character and line end is split.
  class Trickle : MemoryStream {
    public Trickle(byte[] bytes) : base(bytes) {}
    public override int Read(byte[] buffer, int offset, int count) => base.Read(buffer, offset, Math.Min(count, 1));
  }

  static void Exercise(Stream stream) {
    stream.Write(new byte[] {1, 2, 3, 4, 5}, 0, 5);
    stream.Position = 1;
    Check.Equal(2, stream.ReadByte());
    stream.WriteByte(9);
    Check.Equal(4, stream.ReadByte());
    stream.SetLength(3);
    Check.Equal(5L, stream.Seek(2, SeekOrigin.End));
    Check.Equal(-1, stream.ReadByte());
    stream.WriteAsync(new byte[] {0, 7}, 1, 1).Wait();
    Check.Throws<IOException>(() => stream.Seek(-7, SeekOrigin.Current));
    Check.Throws<ArgumentException>(() => stream.Read(new byte[2], 1, 2));
    stream.Position = 0;
    var copy = new MemoryStream();
    stream.CopyTo(copy);
    Check.Items("1, 2, 9, 0, 0, 7", copy.ToArray());
    stream.Dispose();
    Check.Throws<ObjectDisposedException>(() => stream.ReadByte());
    Check.Throws<ObjectDisposedException>(() => stream.WriteByte(0));
  }

  public static void AllKindsSeekAlike() {
    string path = Path.GetTempFileName();
    Exercise(new MemoryStream());
    Exercise(new BufferedStream(new MemoryStream(), 4));
    Exercise(File.Create(path));
    File.Delete(path);
  }

  public static void AWindowOnAnArrayStaysInside() {
    byte[] bytes = {1, 2, 3, 4};
    var window = new MemoryStream(bytes, 1, 2);
    window.Write(new byte[] {8, 9}, 0, 2);
    Check.Throws<NotSupportedException>(() => window.WriteByte(0));
    Check.Items("1, 8, 9, 4", bytes);
    Check.Throws<NotSupportedException>(() => new MemoryStream(bytes, false).WriteByte(0));
    Check.Throws<EndOfStreamException>(() => new BinaryReader(new MemoryStream(bytes)).ReadInt64());
  }

  public static void TextSurvivesAnyPieces() {
    string line = "a" + string.Concat(Enumerable.Repeat("😀", 1030));
    foreach (Encoding encoding in new[] {Encoding.UTF8, Encoding.Unicode, Encoding.BigEndianUnicode, Encoding.UTF32}) {
      var bytes = new MemoryStream();
      using (var writer = new StreamWriter(bytes, encoding)) writer.Write(line + "\r\n\né\rend");
      var reader = new StreamReader(new Trickle(bytes.ToArray()));
      Check.Equal(line, reader.ReadLine());
      Check.Items(", é, end", new[] {reader.ReadLine(), reader.ReadLineAsync().Result, reader.ReadToEnd()});
      Check.True(reader.EndOfStream && reader.ReadLine() == null);
      Check.Equal(encoding.WebName, reader.CurrentEncoding.WebName);
    }
  }

  /// Offers nothing but the asynchronous members.
  class Remote : Stream {
    public readonly MemoryStream Bytes = new MemoryStream();
    public override bool CanRead => true;
    public override bool CanSeek => false;
    public override bool CanWrite => true;
    public override long Length => throw new NotSupportedException();
    public override long Position { get; set; }
    public override void Flush() => throw new NotSupportedException();
    public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
    public override void SetLength(long value) => throw new NotSupportedException();
    public override Task FlushAsync(CancellationToken token) => Task.CompletedTask;

    public override async Task<int> ReadAsync(byte[] buffer, int offset, int count, CancellationToken token) {
      await Task.Yield();
      return Bytes.Read(buffer, offset, Math.Min(count, 3));
    }

    public override async Task WriteAsync(byte[] buffer, int offset, int count, CancellationToken token) {
      await Task.Yield();
      Bytes.Write(buffer, offset, count);
    }
  }

  public static void AsynchronousMembersCallThoseOfTheStream() {
    var remote = new Remote();
    var writer = new StreamWriter(remote, Encoding.UTF8);
    writer.WriteAsync(new string('é', 3000) + "\r\nnext").Wait();
    writer.FlushAsync().Wait();
    remote.Bytes.Position = 0;
    var reader = new StreamReader(remote);
    Check.Equal(new string('é', 3000), reader.ReadLineAsync().Result);
    var block = new char[3];
    Check.Equal(3, reader.ReadBlockAsync(block, 0, 3).Result);
    Check.Equal("next", new string(block) + reader.ReadToEndAsync().Result);
    Check.True(reader.ReadLineAsync().Result == null);
    remote.Bytes.Position = 0;
    var copy = new MemoryStream();
    remote.CopyToAsync(copy).Wait();
    Check.Equal(remote.Bytes.Length, copy.Length);
  }

  public static void FilesAndFolders() {
    string root = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName()), file = root + "/deep/a.txt";
    Check.Throws<DirectoryNotFoundException>(() => File.WriteAllText(file, ""));
    Directory.CreateDirectory(root + "/deep");
    Check.Throws<FileNotFoundException>(() => File.ReadAllText(file));
    File.WriteAllLines(file, new[] {"one", "twö"});
    File.AppendAllText(file, "three");
    File.Copy(file, root + "/b.dat");
    Check.Items("one, twö, three", File.ReadLines(root + "/b.dat"));
    Check.Equal(14, File.ReadAllBytes(file).Length);
    Check.Items(file, Directory.GetFiles(root, "*.txt", SearchOption.AllDirectories));
    Check.Throws<IOException>(() => File.Open(file, FileMode.CreateNew));
    Check.Throws<ArgumentException>(() => File.Delete(file + "\0.bak"));
    Check.Throws<IOException>(() => Directory.Delete(root));
    Directory.Delete(root, true);
    Check.True(!Directory.Exists(root) && !File.Exists(file) && !File.Exists(null));
  }

  public static void FolderObjects() {
    var root = new DirectoryInfo(Path.Combine(Path.GetTempPath(), Path.GetRandomFileName()));
    var file = new FileInfo(root.CreateSubdirectory("deep/er").Parent.FullName + "/a.txt");
    using (StreamWriter writer = file.CreateText()) writer.Write("hello");
    Check.True((DateTime.UtcNow - file.LastWriteTimeUtc).Duration() < TimeSpan.FromHours(1));
    file.CopyTo(root + "/b.dat");
    file.MoveTo(root + "/c.dat");
    Check.Items("b.dat, c.dat", root.GetFiles("*.dat").Select(each => each.Name));
    Check.Items("deep, er", root.EnumerateDirectories("*", SearchOption.AllDirectories).Select(each => each.Name));
    Check.Equal(root.FullName, file.Directory.FullName);
    root.Delete(true);
    Check.True(!root.Exists && new DirectoryInfo("/").Parent == null);
  }

  public static void PackedStreams() {
    byte[] plain = Encoding.ASCII.GetBytes(string.Concat(Enumerable.Repeat("pack me ", 20000)));
    foreach (bool isGzip in new[] {false, true}) {
      var packed = new MemoryStream();
      using (Stream stream = isGzip ? new GZipStream(packed, CompressionMode.Compress, true)
                                    : (Stream) new DeflateStream(packed, CompressionMode.Compress, true)) {
        stream.Write(plain, 0, 5);
        stream.Write(plain, 5, plain.Length - 5);
      }
      Check.True(packed.Length < 1000);
      packed.Position = 0;
      var back = new MemoryStream();
      using (Stream stream = isGzip ? new GZipStream(packed, CompressionMode.Decompress)
                                    : (Stream) new DeflateStream(packed, CompressionMode.Decompress)) {
        stream.CopyTo(back);
      }
      Check.True(back.ToArray().SequenceEqual(plain) && !packed.CanRead);
    }
    Check.Throws<InvalidDataException>(
        () => new GZipStream(new MemoryStream(plain), CompressionMode.Decompress).ReadByte());
  }

  public static void FilesHaveTimesAndAttributes() {
    string path = Path.GetTempFileName();
    File.SetLastWriteTime(path, new DateTime(2020, 1, 2));
    var file = new FileInfo(path);
    file.LastAccessTimeUtc = new DateTime(1965, 1, 1, 0, 0, 0, 250);
    Check.Equal(new DateTime(2020, 1, 2), File.GetLastWriteTime(path));
    Check.Equal("1965-01-01 250", file.LastAccessTimeUtc.ToString("yyyy-MM-dd fff"));
    Check.Equal(FileAttributes.Normal, file.Attributes);
    file.Attributes = FileAttributes.ReadOnly;
    Check.True(file.IsReadOnly && (new FileInfo("/").Attributes & FileAttributes.Directory) != 0);
    file.IsReadOnly = false;
    file.Delete();
    Check.Equal(1601, file.LastWriteTimeUtc.Year);
    Check.Equal(132223104000000000, new DateTime(2020, 1, 1, 0, 0, 0, DateTimeKind.Utc).ToFileTimeUtc());
    Check.Equal(new DateTime(2020, 1, 1), DateTime.FromFileTimeUtc(132223104000000000));
  }

  public static void OldStylePairsReadAndWrite() {
    var stream = new MemoryStream();
    object seen = null;
    stream.EndWrite(stream.BeginWrite(new byte[] {1, 2}, 0, 2, result => seen = result.AsyncState, "state"));
    Check.Equal((object)"state", seen);
    stream.Position = 0;
    Check.Equal(2, stream.EndRead(stream.BeginRead(new byte[4], 0, 4, null, null)));
    stream.Close();
    Check.Throws<ObjectDisposedException>(() => stream.EndRead(stream.BeginRead(new byte[4], 0, 4, null, null)));
  }

  public static void Paths() {
    Check.Items("a/b|c.tar.gz|c.tar|.gz, /|x|x|, a.d|||, |.rc||.rc",
                new[] {"a/b/c.tar.gz", "/x", "a.d/", ".rc"}.Select(path =>
        string.Join("|", Path.GetDirectoryName(path), Path.GetFileName(path), Path.GetFileNameWithoutExtension(path),
                    Path.GetExtension(path))));
    Check.Items("/b/c, a.d/b.png, /a/c",
                new[] {Path.Combine("a", "/b/", "c"), Path.ChangeExtension("a.d/b", "png"),
                       Path.GetFullPath("/a/./b/../c")});
  }
}
