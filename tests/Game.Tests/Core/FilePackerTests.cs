/*
 * Checks that FilePacker packs a folder into one package, reads it in memory and unpacks it again,
 * using real files in a temporary folder. The tests for odd or damaged packages build their bytes
 * with Package, so its record layout must match what PackerFileSystem parses. Where unpacking is
 * refused, the tests also check that no file was left behind.
 */
using System.Text;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public sealed class FilePackerTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance for each test case, so no case sees the files of another.
    /// </summary>
    private readonly TemporaryFolder folder = new();

    public void Dispose() => folder.Dispose();

    /// <summary>A package with these files. If a length is given, it's written instead of the content's true length.</summary>
    private static byte[] Package(params (string Path, string Content, long? Length)[] records)
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        foreach (var (path, content, length) in records)
        {
            // A record is the path's length in 8 bytes, the path in UTF-8, the content's length in
            // 8 bytes and the content. "A/x" with "old" takes 8 + 3 + 8 + 3 = 22 bytes.
            writer.Write((long)Encoding.UTF8.GetByteCount(path));
            writer.Write(Encoding.UTF8.GetBytes(path));
            // The result is a long because length is one, so 8 bytes are written. Without a given
            // length, the content must be ASCII, where characters and bytes are equal in number.
            writer.Write(length ?? content.Length);
            writer.Write(Encoding.UTF8.GetBytes(content));
        }

        return stream.ToArray();
    }

    [Fact]
    public void A_folder_survives_being_packed()
    {
        // The names hold a dot, a space and "%41", which would turn into "A" if a path were
        // unescaped on the way.
        folder.WithFiles("my.data/Camp/README=x", "my.data/Camp/Level 100%41/level.json={}", "my.data/Camp/empty=");

        FilePacker.Pack(folder["my.data/Camp"], folder["camp.pack"]);
        var package = new FilePacker.PackerFileSystem(File.ReadAllBytes(folder["camp.pack"]));
        FilePacker.UnPack(folder["camp.pack"], folder["out"]);

        // Paths begin with the name of the packed folder itself but not with its parents, so
        // unpacking creates Camp within the target.
        Assert.Equal(["Camp"], package.Dirs);
        Assert.Equal("{}"u8.ToArray(), package.Get("Camp/Level 100%41/level.json"));
        Assert.Empty(package.Get("Camp/empty")!);
        // Paths are case-sensitive, and an unknown one gives null, unlike an empty file, which
        // gives an empty array.
        Assert.Null(package.Get("camp/README"));
        Assert.Equal(folder.Files("my.data"), folder.Files("out"));
    }

    [Fact]
    public void Later_records_replace_earlier_ones()
    {
        var package = new FilePacker.PackerFileSystem(Package(("A/x", "old", null), ("B/y", "", null), ("A/x", "new", null)));

        // A/x keeps its first place in the list although its content now comes from the third
        // record.
        Assert.Equal(["A/x", "B/y"], package.Entries.Select(entry => entry.Path));
        Assert.Equal("new"u8.ToArray(), package.Get("A/x"));
        Assert.Equal(["A", "B"], package.Dirs);
        Assert.Empty(new FilePacker.PackerFileSystem([]).Entries);
    }

    /// <summary>
    /// The target is named out, so "../out2/x" leads to a neighbour whose full path starts with the
    /// same characters, and comparing the paths as plain text would let it pass. The last two cases
    /// name the target folder itself.
    /// </summary>
    [Theory]
    [InlineData("../x")]
    [InlineData("A/../../x")]
    [InlineData("A\\..\\..\\x")]
    [InlineData("/tmp/rollendra-x")]
    [InlineData("../out2/x")]
    [InlineData(".")]
    [InlineData("")]
    public void A_package_that_would_write_elsewhere_is_refused_whole(string path)
    {
        // The good record comes first, so unpacking one record at a time would leave A/good behind
        // before the bad path is reached.
        var package = new FilePacker.PackerFileSystem(Package(("A/good", "x", null), (path, "x", null)));
        Assert.Throws<UnauthorizedAccessException>(() => package.UnpackTo(folder["out"]));
        Assert.Empty(folder.Files());
    }

    [Fact]
    public void A_package_with_a_file_in_place_of_a_folder_changes_nothing()
    {
        // A/x is a file here, but A/x/y needs a folder of that name.
        var package = new FilePacker.PackerFileSystem(Package(("A/x", "", null), ("A/x/y", "", null)));
        Assert.ThrowsAny<IOException>(() => package.UnpackTo(folder["out"]));
        Assert.Empty(folder.Files());
    }

    [Fact]
    public void A_cut_off_last_file_can_be_listed_but_not_read()
    {
        // The last record claims 4 bytes and has 3. The damage concerns only this file, so A/x can
        // still be read, but unpacking writes neither.
        var package = new FilePacker.PackerFileSystem(Package(("A/x", "whole", null), ("A/y", "abc", 4)));

        Assert.Equal(2, package.Entries.Count);
        Assert.Equal("whole"u8.ToArray(), package.Get("A/x"));
        Assert.Throws<InvalidDataException>(() => package.Get("A/y"));
        Assert.Throws<InvalidDataException>(() => package.UnpackTo(folder["out"]));
        Assert.Empty(folder.Files());
    }

    [Fact]
    public void Impossible_lengths_are_refused()
    {
        // The 19 bytes before the content are 8 + 3 + 8, so a length of -20 would lead to before
        // the start of the package.
        Assert.Throws<InvalidDataException>(() => new FilePacker.PackerFileSystem(Package(("A/x", "", -20))));
        // The path claims 2,147,483,646 bytes, but a single one follows.
        Assert.Throws<InvalidDataException>(() => new FilePacker.PackerFileSystem([.. BitConverter.GetBytes(int.MaxValue - 1L), 65]));
        Assert.Throws<InvalidDataException>(() => new FilePacker.PackerFileSystem([1, 2, 3]));
        // Adding this length to a position would overflow a long. The constructor and Get are both
        // inside the lambda, so either may refuse it.
        Assert.Throws<InvalidDataException>(() => new FilePacker.PackerFileSystem(Package(("A/x", "", long.MaxValue))).Get("A/x"));
    }
}
