/*
 * These tests cover the layers that levels are read through: JSON files in a folder, a cache on
 * top of them, the read-only built-in files and the resources of a single level. All work on a
 * temporary folder whose subfolder "root" is the storage, so files next to it can show whether a
 * path gets out. Some files are written or deleted behind the storage's back, to tell what comes
 * from disk, from the cache or from an index.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class StorageTests : IDisposable
{
    private readonly TemporaryFolder temp = new();
    private readonly JsonFileStorage files;

    /// <summary>
    /// The second argument is a pattern for file names that listings leave out.
    /// </summary>
    public StorageTests() => files = new JsonFileStorage(temp["root"], "_meta.txt$");

    public void Dispose() => temp.Dispose();

    [Fact]
    public void Records_are_found_with_and_without_the_ending_json()
    {
        files.Write("levels/One", new List<int> { 1, 2 });

        Assert.Equal([1, 2], files.Read<List<int>>("levels/One.json")!);
        // A backslash separates folders like a slash does, on each platform.
        Assert.Equal([1, 2], files.Read<List<int>>("levels\\One")!);
        Assert.Equal(["levels/One.json"], files.Files("levels"));
        Assert.Equal(["levels"], files.Dirs(""));
        Assert.Empty(files.Files("nowhere"));

        files.Delete("levels/One");
        Assert.Empty(files.Files("levels"));
    }

    [Fact]
    public void Ignored_and_unfinished_files_are_not_listed()
    {
        files.Write("a/b", 1);
        File.WriteAllText(temp["root/a/_meta.txt"], "");
        // The ending ".new" marks a file whose writing has not finished, so its half content may
        // not show up as a record.
        File.WriteAllText(temp["root/a/c.json.new"], "half");

        Assert.Equal(["a/b.json"], files.Files("a"));
    }

    [Fact]
    public void Folders_may_end_like_unfinished_files()
    {
        // The ending only has a meaning for files. A folder that happens to have it must be listed
        // and can be deleted like any other.
        files.Write("Castle.new/level", 1);
        files.Write("Tower.new/level", 2);
        files.Delete("Tower.new");

        Assert.Equal(["Castle.new"], files.Dirs(""));
    }

    [Fact]
    public void Folders_with_a_backslash_in_their_name_are_not_listed()
    {
        // On Linux, a name can contain a backslash. The root may have one, but inside the root it separates folders.
        var own = new JsonFileStorage(temp["my\\root"]);
        own.Write("Trip/One/level", 1);
        // On Linux this makes one folder whose name contains a backslash, next to Trip. Listing it
        // would give a path that leads to Trip/One instead. On Windows the folder is just
        // Trip/One, which exists already, so the test holds there too.
        Directory.CreateDirectory(Path.Combine(own.Root, "Trip\\One"));

        Assert.Equal(["Trip"], own.Dirs(""));
        Assert.Equal(["Trip/One"], own.Dirs("Trip"));
        Assert.Equal(1, own.Read<int>("Trip\\One\\level.json"));
    }

    /// <summary>
    /// The paths go up directly, through a folder or with a backslash, or start at the top of the
    /// disk. "../root2/secret" begins with the same letters as the root once resolved, so comparing
    /// plain text is not enough. The last two resolve to the root itself.
    /// </summary>
    [Theory]
    [InlineData("../secret")]
    [InlineData("a/../../secret")]
    [InlineData("..\\secret")]
    [InlineData("/etc/passwd")]
    [InlineData("../root2/secret")]
    [InlineData("")]
    [InlineData("a/..")]
    public void Paths_to_the_root_itself_or_out_of_it_are_refused(string path)
    {
        files.Write("a/kept", 1);
        File.WriteAllText(temp["secret.json"], "1");
        Directory.CreateDirectory(temp["root2"]);

        Assert.Throws<UnauthorizedAccessException>(() => files.Read<int>(path));
        Assert.Throws<UnauthorizedAccessException>(() => files.Write(path, 2));
        Assert.Throws<UnauthorizedAccessException>(() => files.Delete(path));
        // The source is valid, so it is the target that has to be refused. The last check shows
        // that "a" was not moved.
        Assert.Throws<UnauthorizedAccessException>(() => files.Move("a", path));
        Assert.Equal("1", File.ReadAllText(temp["secret.json"]));
        Assert.Equal(1, files.Read<int>("a/kept"));
    }

    [Fact]
    public void Moving_and_deleting_folders_affects_only_their_own_cache()
    {
        var cached = new CachedStorage(files);
        cached.Write("Tower/level", "tower");
        // The name begins with "Tower", so a cache that matched keys by their beginning without
        // the separator would move or drop this entry too.
        cached.Write("Tower 2/level", "second");

        // Now only the cache has "tower". The other file keeps the folder.
        File.Delete(temp["root/Tower/level.json"]);
        File.WriteAllText(temp["root/Tower/other.json"], "1");

        cached.Move("Tower", "Castle");
        // The file no longer exists, so the value can only come from the cache entry that moved
        // along with the folder.
        Assert.Equal("tower", cached.Read<string>("Castle/level.json"));
        Assert.Equal("second", cached.Read<string>("Tower 2/level"));
        Assert.Throws<DirectoryNotFoundException>(() => cached.Read<string>("Tower/level"));

        cached.Delete("Castle");
        // A cache entry that outlived its folder would still return "tower" here.
        Assert.Throws<DirectoryNotFoundException>(() => cached.Read<string>("Castle/level"));
        Assert.Equal("second", cached.Read<string>("Tower 2/level"));
    }

    [Fact]
    public async Task Missing_pictures_and_sounds_are_found_once_they_exist()
    {
        using var host = new HeadlessHost();
        var cached = new CachedStorage(files);
        // The missing files are asked for first, to show that the cache does not hold on to the
        // fact that they were missing.
        Assert.Null(cached.ReadTexture("floor.png"));
        Assert.Null(await cached.ReadAudioClip("song.ogg"));

        files.WriteTexture("floor.png", new Texture2D(2, 2));
        File.Copy(Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase", "Lamps", "chime.ogg"), temp["root/song.ogg"]);
        Assert.NotNull(cached.ReadTexture("floor.png"));
        var song = cached.ReadAudioClip("song.ogg");
        // Steps the host until the sound has loaded, with a limit of 5 seconds, and only then
        // awaits the result.
        host.StepUntil(() => song.IsCompleted, 5);
        Assert.NotNull(await song);
    }

    [Fact]
    public void Built_in_files_are_listed_by_an_index_and_read_only()
    {
        files.Write("Colors/level", "built in");
        // The index names the entries of its folder, with a slash at the end for folders. There is
        // no notes.json on disk, yet it is listed, so listings come from the index alone.
        File.WriteAllText(temp["root/_meta.txt"], """["Colors/", "notes.json"]""");
        File.WriteAllText(temp["root/Colors/_meta.txt"], """["level.json"]""");
        var assets = new JsonAssetStorage(temp["root"]);

        Assert.Equal(["Colors"], assets.Dirs(""));
        Assert.Equal(["notes.json"], assets.Files(""));
        Assert.Equal(["Colors/level.json"], assets.Files("Colors"));
        Assert.Equal("built in", assets.Read<string>("Colors/level"));
        Assert.Null(assets.Read<string>("Colors/nothing"));
        Assert.Empty(assets.Dirs("nowhere"));
        Assert.Throws<InvalidOperationException>(() => assets.Write("Colors/level", "changed"));
    }

    [Fact]
    public void A_level_has_its_own_resources_and_damaged_ones_are_reported()
    {
        LoggedErrors.Expect("Cannot load");
        var log = new ScopeLogger();
        files.Write("My Level/scripts/door", new { Version = "1.5.0" });
        files.Write("My Level/scripts/lift", "no script");
        files.Write("My Level/blocks/One/block", 1);
        var resources = new ResourceManager(log, files, "My Level");

        // Asking for the scripts loads them, so the log is only checked after this. The damaged
        // script is left out and door stays usable.
        Assert.Equal(["door"], resources.ScriptProvider.Scripts.Keys);
        // One damaged file gives two messages: first from reading the resource, then from the
        // scripts that miss it.
        Assert.Equal(["Cannot load resource at path: My Level/scripts/lift.json", "Cannot load script [lift]"],
            log.Logs.Select(entry => entry.Message));
        // Paths are relative to the level's folder, both when listed and when read.
        Assert.Equal(["blocks/One"], resources.Dirs("blocks"));
        Assert.Equal(1, resources.Read<int>("blocks/One/block.json"));
        Assert.Equal("x/y", resources.ToRelativePath(resources.ToAbsolutePath("x/y")));
    }
}
