/*
 * Checks the file helpers of SafeFile and Utils: writing, copying, merging and clearing folders,
 * and finding free or valid names. Most tests lay out a small tree with WithFiles, run one helper
 * and compare the result with Files, which lists each file as "path=content". Empty folders don't
 * appear in that list, so tests that care about them ask Directory.Exists as well.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public sealed class FileTests : IDisposable
{
    private readonly TemporaryFolder folder = new();

    public void Dispose() => folder.Dispose();

    [Fact]
    public void A_failed_write_leaves_the_old_file_and_nothing_else()
    {
        folder.WithFiles("save.json=old");

        // One byte is written before the failure, so writing straight into save.json would already
        // have spoiled it. The full listing would also reveal a forgotten temporary file.
        Assert.Throws<InvalidOperationException>(() => SafeFile.Write(folder["save.json"], stream =>
        {
            stream.WriteByte(1);
            throw new InvalidOperationException();
        }));
        Assert.Equal(["save.json=old"], folder.Files());

        SafeFile.Write(folder["save.json"], "new");
        // The folder doesn't exist yet, so Write has to create it.
        SafeFile.Write(folder["made/deep.json"], "ä");
        Assert.Equal(["made/deep.json=ä", "save.json=new"], folder.Files());
        // In UTF-8, "ä" takes 2 bytes, and a mark would add 3 more.
        Assert.Equal(2, new FileInfo(folder["made/deep.json"]).Length); // no byte order mark
    }

    [Fact]
    public void Copying_keeps_what_only_the_target_has()
    {
        folder.WithFiles("a/1=new", "a/in/2=x", "a/skip/3=x", "b/1=old", "b/4=kept");

        // Refusing a folder also leaves out what is in it, here a/skip/3.
        Utils.CopyDirectory(folder["a"], folder["b"], entry => entry.Name != "skip");

        Assert.Equal(["1=new", "4=kept", "in/2=x"], folder.Files("b"));
        Assert.Equal(3, folder.Files("a").Length);
        // The size is in bytes and includes subfolders: 3 + 4 + 1 = 8.
        Assert.Equal("new".Length + "kept".Length + "x".Length, folder["b"].DirectorySize());
    }

    /// <summary>
    /// The target's files survive unless the source has one of the same path: b/1 is replaced and
    /// b/kept stays. A slash at the end makes no difference, and moving a folder onto itself
    /// changes nothing. In the last case, a/in is emptied into its own parent, so a/in/deep/2
    /// becomes a/deep/2.
    /// </summary>
    [Theory]
    [InlineData("a", "b", "b/1=x b/in/deep/2=y b/kept=z")]
    [InlineData("a/", "b", "b/1=x b/in/deep/2=y b/kept=z")]
    [InlineData("a", "a", "a/1=x a/in/deep/2=y b/1=old b/kept=z")]
    [InlineData("a/", "a", "a/1=x a/in/deep/2=y b/1=old b/kept=z")]
    [InlineData("a/in", "a", "a/1=x a/deep/2=y b/1=old b/kept=z")]
    public void A_moved_folder_is_merged_with_its_target(string source, string target, string after)
    {
        folder.WithFiles("a/1=x", "a/in/deep/2=y", "b/1=old", "b/kept=z");

        Utils.MoveDirectory(folder[source], folder[target]);

        Assert.Equal(after.Split(' '), folder.Files());
        // The source must be gone afterwards, even as an empty folder, unless it is the target
        // too.
        var isSameFolder = source.TrimEnd('/') == target;
        Assert.Equal(isSameFolder, Directory.Exists(folder[source]));
    }

    [Fact]
    public void A_folder_can_be_emptied_into_the_one_above_though_names_repeat()
    {
        // The inner a/b/b has to become a/b, the path of the very folder that is being emptied.
        // Deleting the source by its path at the end would therefore take the moved file with it.
        folder.WithFiles("a/b/x=outer", "a/b/b/x=inner");
        Utils.MoveDirectory(folder["a/b"], folder["a"]);
        Assert.Equal(["a/b/x=inner", "a/x=outer"], folder.Files());
    }

    [Fact]
    public void No_folder_goes_into_itself()
    {
        folder.WithFiles("a/1=x");
        // A copy of a folder within itself would become part of what is still to be copied.
        Assert.Throws<ArgumentException>(() => Utils.CopyDirectory(folder["a"], folder["a/b"]));
        Assert.Throws<ArgumentException>(() => Utils.MoveDirectory(folder["a"], folder["a/b"]));
        Assert.Equal(["a/1=x"], folder.Files());
    }

    /// <summary>
    /// "Level" is taken by "level" since case is ignored, and (1) is taken too, which leaves (2).
    /// An existing counter is continued in its own style, with or without the space, and any text
    /// after it is dropped. Neither 0 nor x counts as a counter, so those names get a new one.
    /// </summary>
    [Theory]
    [InlineData("Level", "Level (2)")]
    [InlineData("Level (1)", "Level (2)")]
    [InlineData("Level(7)", "Level(8)")]
    [InlineData("Level (0)", "Level (0) (1)")]
    [InlineData("Level (x)", "Level (x) (1)")]
    [InlineData("A (2) copy", "A (3)")]
    [InlineData("LEVEL", "LEVEL (2)")]
    [InlineData("Other", "Other")]
    public void Free_names_count_up(string name, string free) =>
        Assert.Equal(free, Utils.AlternativeName(["level", "Level (1)", "Level(7)", "Level (0)", "Level (x)", "A (2) copy"], name));

    /// <summary>
    /// These pairs match in lower case but not in simple upper case. The Ohm sign U+2126 is lowered
    /// to ω, for example, but ω is raised to the Greek letter U+03A9.
    /// </summary>
    [Theory]
    [InlineData("GROẞ", "groß")]
    [InlineData("\u2126 \u212A \u212B \u03F4", "ω k å θ")]
    public void A_name_is_taken_in_whatever_case_it_is_written(string name, string other)
    {
        foreach (var taken in new[] { name, other })
            Assert.Equal([name + " (1)", other + " (1)"], [Utils.AlternativeName([taken], name), Utils.AlternativeName([taken], other)]);
        folder.WithFiles(name + ".rpl=");
        Assert.Equal(folder[name + " (1).rpl"], Utils.AlternativeFileName(folder[name + ".rpl"]));
    }

    [Fact]
    public void Free_names_of_files_and_folders()
    {
        folder.WithFiles("a.png=", "In/1=");
        // No a.json exists, but a.png does: a name is taken whatever the extension.
        Assert.Equal(folder["a (1).json"], Utils.AlternativeFileName(folder["a.json"]));
        // "In" blocks "in" even where the file system tells them apart. A missing folder has no
        // names in use, so the wanted one is returned as it is.
        Assert.Equal("in (1)", Utils.AlternativeDirectoryName(folder.Path, "in"));
        Assert.Equal("in", Utils.AlternativeDirectoryName(folder["missing"], "in"));
    }

    [Fact]
    public void A_folder_can_be_made_empty()
    {
        folder.WithFiles("a/1=x");
        Utils.EnsureDirectory(folder["a"]);
        Assert.Single(folder.Files());
        Utils.EnsureDirectory(folder["a"], clear: true);
        Assert.Empty(folder.Files());
        Assert.True(Directory.Exists(folder["a"]));
    }

    [Theory]
    [InlineData("Über 9000!", true)]
    [InlineData(".hidden", true)]
    [InlineData("a/b", false)]
    [InlineData("a:b", false)]
    [InlineData("", false)]
    [InlineData("..", false)]
    public void Names_that_every_platform_can_store(string name, bool valid) =>
        Assert.Equal(valid, Utils.IsStringValidFileName(name));

    [Theory]
    [InlineData("nul")]
    [InlineData("con.png")]
    [InlineData("a.png. .")]
    [InlineData(" a: \"b\". ")]
    [InlineData("..")]
    public void A_name_that_no_folder_can_have_becomes_one(string name)
    {
        var near = Utils.ToFileName(name, otherwise: "x");
        Assert.True(Utils.IsPortableName(near));
        Directory.CreateDirectory(folder[Utils.CheckFileName(near)]);
        // Windows silently drops dots and spaces at the end of a name, so the name is read back
        // from the disk to show that it was stored unchanged.
        Assert.Equal(near, Path.GetFileName(Assert.Single(Directory.GetDirectories(folder.Path))));
    }

    [Theory]
    [InlineData("", ".png")]
    [InlineData(". . of a file that goes on and on", "")]
    public void A_long_name_keeps_its_ending(string rest, string ending)
    {
        // A result has at most 200 characters. With ".png", 196 of them remain for the name. In
        // the other case, a cut at 200 would end in ". .", and without these dots and spaces 197
        // are left.
        var near = Utils.ToFileName(new string('x', 197) + rest + new string('x', 240) + ending, otherwise: "x");
        Assert.Equal(new string('x', ending == "" ? 197 : 196) + ending, near);
    }

    /// <summary>
    /// Windows reserves Con for a device, so the answer depends on the system that runs the test.
    /// </summary>
    [Fact]
    public void The_name_of_a_device_is_refused_only_where_it_is_one() =>
        Assert.Equal(!OperatingSystem.IsWindows(), Utils.IsPlainName("Con"));

    /// <summary>
    /// Only what lies below the parent counts, not the parent itself. Case is ignored, ".." is
    /// resolved first, and Race2 shows that a common beginning isn't enough.
    /// </summary>
    [Theory]
    [InlineData("Race/Level", "Race", true)]
    [InlineData("race/a/b", "Race/", true)]
    [InlineData("Race", "Race", false)]
    [InlineData("Race/", "Race", false)]
    [InlineData("Race2", "Race", false)]
    [InlineData("Race/../Other", "Race", false)]
    public void Paths_within_a_folder(string path, string parent, bool within) => Assert.Equal(within, path.IsSubPathOf(parent));
}
