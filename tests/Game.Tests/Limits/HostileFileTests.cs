/*
 * Checks that files made to mislead the game cannot take it outside its folders, hang it or leave
 * half-finished work behind. The tests build links, pipes, odd paths and conflicting packages on
 * the real disk, then call the storage, copy, pack and picture code on them. Each test case has
 * its own TemporaryFolder, which Dispose clears away, so cases share no files. Expected contents
 * are written as "path=content", both when files are made and when they are listed.
 */
using System.Diagnostics;
using Newtonsoft.Json;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Limits;

public sealed class HostileFileTests : IDisposable
{
    private readonly TemporaryFolder folder = new();

    /// <summary>
    /// Each access builds a new storage over the same folder, so only what lies on disk carries
    /// over from one call to the next.
    /// </summary>
    private JsonFileStorage Storage => new(folder["storage"]);

    public void Dispose() => folder.Dispose();

    [Theory]
    [InlineData("A/campaign.json", "outside/campaign.json")]
    [InlineData("A", "outside")]
    public void Links_out_of_a_storage_are_not_followed(string link, string target)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Making links needs special rights.");
        folder.WithFiles("outside/campaign.json=1");
        // Only the parent of the link is made. For "A/campaign.json" that is storage/A, for "A" it
        // is storage, because a folder named A would already occupy the place of the link.
        Directory.CreateDirectory(Path.GetDirectoryName(folder["storage/" + link])!);
        File.CreateSymbolicLink(folder["storage/" + link], folder[target]);

        Assert.Throws<UnauthorizedAccessException>(() => Storage.Read<int>("A/campaign"));
        Assert.Throws<UnauthorizedAccessException>(() => Storage.Read("A/campaign.json"));
        Assert.Throws<UnauthorizedAccessException>(() => Storage.Write("A/campaign", 2));
        // The refused write must also have left the target alone, which would otherwise hold 2.
        Assert.Equal(["campaign.json=1"], folder.Files("outside"));
    }

    [Fact]
    public void Copying_moving_and_packing_skip_links_within_the_folder()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Making links needs special rights.");
        folder.WithFiles("outside/secret=1", "home/A/a=1", "home/B/b=1", "home/C/c=1");
        Directory.CreateDirectory(folder["outside/empty"]);
        foreach (var place in new[] { "home/A/", "home/B/", "home/C/" })
        {
            File.CreateSymbolicLink(folder[place + "file"], folder["outside/secret"]);
            Directory.CreateSymbolicLink(folder[place + "folder"], folder["outside"]);
        }

        // The path to the folder itself may contain a link.
        Directory.CreateSymbolicLink(folder["data"], folder["home"]);
        Utils.CopyDirectory(folder["data/A"], folder["copied"]);
        Utils.MoveDirectory(folder["data/B"], folder["moved"]);
        FilePacker.Pack(folder["data/C"], folder["package"]);
        FilePacker.UnPack(folder["package"], folder["unpacked"]);

        Assert.Equal(["a=1"], folder.Files("copied"));
        Assert.Equal(["b=1"], folder.Files("moved"));
        Assert.Equal(["C/c=1"], folder.Files("unpacked"));
        Assert.Equal(["secret=1"], folder.Files("outside"));
        // The listings above show files only, so a lost empty folder would go unnoticed without
        // this check.
        Assert.True(Directory.Exists(folder["outside/empty"]));
    }

    [Fact]
    public void Reading_a_pipe_does_not_block()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Pipes don't lie in folders.");
        Directory.CreateDirectory(folder["storage"]);
        // Nobody writes to this pipe, so simply opening it for reading would wait forever.
        using var maker = Process.Start("mkfifo", [folder["storage/campaign.json"]]);
        maker.WaitForExit();

        Assert.Null(Storage.Read<string>("campaign"));
    }

    [Fact]
    public void A_picture_is_read_only_once_even_by_different_paths()
    {
        using var host = new HeadlessHost();
        Storage.WriteTexture("A/a.png", new Texture2D(2, 2));
        var cached = new CachedStorage(Storage);

        // All three spellings lead to A/a.png once ".", the doubled slash and "b/.." are resolved.
        // Assert.Same compares references, so a second texture with equal pixels would fail.
        foreach (var path in new[] { "A/./a.png", "A//a.png", "A/b/../a.png" })
            Assert.Same(cached.ReadTexture("A/a.png"), cached.ReadTexture(path));
    }

    [Theory]
    [InlineData("a.png", true)]
    [InlineData("photo.png", true)]
    [InlineData("../Bridge/a.png", false)]
    [InlineData("b/../../Bridge/a.png", false)]
    public void A_level_can_show_only_its_own_pictures(string path, bool isShown)
    {
        LoggedErrors.Allow("leads out of its folder");
        using var host = new HeadlessHost();
        // This picture exists so that "../Bridge/a.png" would find something if it were followed.
        // The refusal then can't be mistaken for a missing file.
        Storage.WriteTexture("Bridge/a.png", new Texture2D(2, 2));
        Storage.WriteTexture("Tower/a.png", new Texture2D(2, 2));
        Storage.WriteTexture("Tower/photo.png", new Texture2D(8192, 2)); // the largest width that is accepted
        var tower = new Level { ThumbnailPath = path, ResourceManager = new ResourceManager(new ScopeLogger(), Storage, "Tower") };

        var card = Thumbnail.Of(tower);
        card.Request();
        Background.Finish();
        Assert.Equal((isShown, isShown), (card.Texture != null, tower.ResourceManager.TextureStorage.Read(path) != null));
    }

    [Theory]
    [InlineData("$id")]
    [InlineData("$ref")]
    [InlineData("$type")]
    [InlineData("$values")]
    public void No_name_is_special_in_a_record(string name)
    {
        // Json.NET gives these four names a meaning of its own by default, while here they must
        // survive as ordinary keys, together with the entry after them.
        var chapters = new Dictionary<string, int[]> { [name] = [1], ["Two"] = [2] };
        var text = JsonConvert.SerializeObject(chapters, JsonProfiles.Plain());
        Assert.Equal(chapters, JsonConvert.DeserializeObject<Dictionary<string, int[]>>(text, JsonProfiles.Plain()));
    }

    [Theory]
    [InlineData("out/A/m/kept=old", false)] // "m" is a file in the package
    [InlineData("out/A/z=old", false)] // "z" is a folder in the package
    [InlineData("out.new/kept=old", true)]
    public void A_package_is_unpacked_completely_or_not_at_all(string before, bool fits)
    {
        folder.WithFiles(before, "A/a=new", "A/m=new", "A/z/z=new");
        FilePacker.Pack(folder["A"], folder["package"]);

        var error = Record.Exception(() => FilePacker.UnPack(folder["package"], folder["out"]));

        Assert.Equal(fits, error is null);
        Assert.Contains(before, folder.Files());
        // The package holds three new files. On a conflict none may remain, not even those that
        // had no conflict themselves, such as A/a.
        Assert.Equal(fits ? 3 : 0, folder.Files("out").Count(file => file.EndsWith("=new")));
    }
}
