using Rollendra.Engine.App;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Data;

/// <summary>What was stored once is never lost: not by a crash, a full disk or a damaged file.</summary>
public sealed class StoredRecordTests : IDisposable
{
    private const string Password = "a device's id";
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    private Data<GameProgress> Progress(string folder = "disk", bool asyncSave = false) => new(
        new EncryptJsonIoLayer(new FileJsonLayer { Path = temp[folder + "/Saves/save.json.enc"] }, Password),
        () => new GameProgress(), asyncSave);

    private string StateOf(string folder = "disk")
    {
        var progress = Progress(folder);
        progress.Load();
        return string.Join(",", progress.Value.CampainProgress.Keys);
    }

    private static void Remember(Data<GameProgress> progress, string name)
    {
        progress.Value.CampainProgress = new() { [name] = new CampaignProgress() };
        progress.Save();
    }

    [Fact]
    public void A_save_that_ends_after_any_step_leaves_the_old_or_the_new_record()
    {
        var progress = Progress();
        Remember(progress, "new");
        var next = File.ReadAllBytes(temp["disk/Saves/save.json.enc"]);
        Remember(progress, "old");

        var stops = 0;
        void Stop() => Rollendra.Game.Core.Utils.CopyDirectory(temp["disk"], temp[$"stop{stops++}"]);
        SafeFile.Write(temp["disk/Saves/save.json.enc"], stream =>
        {
            Stop();
            stream.Write(next.AsSpan(0, 100));
            stream.Flush();
            Stop();
            stream.Write(next.AsSpan(100));
            stream.Flush();
            Stop();
        });
        Stop();

        Assert.Equal(["old", "old", "old", "new"], Enumerable.Range(0, stops).Select(stop => StateOf($"stop{stop}")));
    }

    [Fact]
    public void A_full_disk_leaves_the_old_record()
    {
        LoggedErrors.Allow("No space left");
        Assert.SkipUnless(File.Exists("/dev/full"), "Needs a device that is always full.");
        var progress = Progress();
        Remember(progress, "old");
        File.CreateSymbolicLink(temp[$"disk/Saves/save.json.enc.{Environment.ProcessId}.new"], "/dev/full");
        Remember(progress, "new");

        Assert.Equal("old", StateOf());
        Remember(progress, "newer");
        Assert.Equal("newer", StateOf());
    }

    [Fact]
    public void The_first_start_makes_the_file()
    {
        var progress = Progress();
        var loads = 0;
        progress.OnLoad += () => loads++;
        progress.Load();

        Assert.Equal(1, loads);
        Assert.True(progress.Value.FirstRun);
        Assert.Equal("", StateOf());
        Assert.Single(temp.Files());
    }

    [Theory]
    [InlineData("no Base64 at all")]
    [InlineData("")]
    [InlineData("AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA")]
    public void A_damaged_file_is_kept_under_another_name(string damaged)
    {
        LoggedErrors.Expect("Exception");
        temp.With($"disk/Saves/save.json.enc={damaged}");
        Assert.Equal("", StateOf());
        Assert.Contains($"disk/Saves/save.json.enc.unreadable={damaged}", temp.Files());

        File.WriteAllText(temp["disk/Saves/save.json.enc"], "again");
        Assert.Equal("", StateOf());
        Assert.Contains("disk/Saves/save.json.enc.unreadable2=again", temp.Files());
    }

    [Fact]
    public void An_error_of_a_listener_resets_nothing()
    {
        LoggedErrors.Expect("own fault");
        Remember(Progress(), "kept");
        var progress = Progress();
        progress.OnLoad += () => throw new InvalidOperationException("A listener's own fault.");
        progress.Load();

        Assert.True(progress.Value.CampainProgress.ContainsKey("kept"));
        Assert.Equal("kept", StateOf());
    }

    [Fact]
    public void Saving_beside_the_game_writes_the_record_as_it_was_then_and_the_last_one_counts()
    {
        var progress = Progress(asyncSave: true);
        for (var i = 0; i < 20; i++) Remember(progress, $"{i}");
        progress.Value.CampainProgress.Clear();
        Background.Finish();

        Assert.Equal("19", StateOf());
        Assert.Single(temp.Files());
    }

    [Fact]
    public void Only_the_same_device_reads_an_encrypted_text()
    {
        var first = AESGCM.SimpleEncryptWithPassword("{}", Password);
        var second = AESGCM.SimpleEncryptWithPassword("{}", Password);
        Assert.NotEqual(first, second);
        Assert.Equal("{}", AESGCM.SimpleDecryptWithPassword(first, Password));
        Assert.Null(AESGCM.SimpleDecryptWithPassword(first, "another device"));

        var blob = Convert.FromBase64String(first);
        Assert.Equal(50, blob.Length);
        foreach (var index in new[] { 0, 16, 32, 49 })
        {
            var changed = blob.ToArray();
            changed[index] ^= 1;
            Assert.Null(AESGCM.SimpleDecryptWithPassword(changed, Password));
        }

        var withPayload = AESGCM.SimpleEncryptWithPassword([1, 2], Password, [7, 8, 9]);
        Assert.Equal([7, 8, 9], withPayload[..3]);
        Assert.Equal([1, 2], AESGCM.SimpleDecryptWithPassword(withPayload, Password, 3)!);
        Assert.StartsWith("Must have a password of at least 12 characters!",
            Assert.Throws<ArgumentException>(() => AESGCM.SimpleEncryptWithPassword("{}", "elevenchars")).Message);
    }

    [Fact]
    public void Preferences_survive_and_read_numbers_as_people_write_them()
    {
        LoggedErrors.Expect("Exception");
        var preferences = new FilePreferences(temp["prefs.json"]);
        Assert.Equal(0.5f, preferences.GetFloat("CanvasScale", 0.5f));
        preferences.SetFloat("CanvasScale", 0.25f);
        preferences.SetString("Typed", " 1,000.5 ");
        preferences.SetString("Word", "abc");
        preferences.SetString("Null", null);
        preferences.Save();

        var read = new FilePreferences(temp["prefs.json"]);
        Assert.Equal([0.25f, 1000.5f, 7], new[] { "CanvasScale", "Typed", "Word" }.Select(key => read.GetFloat(key, 7)));
        Assert.Null(read.GetString("Null", "default"));

        File.WriteAllText(temp["prefs.json"], "{ \"half");
        new FilePreferences(temp["prefs.json"]).Save();
        Assert.Equal(["prefs.json.unreadable={ \"half", "prefs.json={}"], temp.Files());
    }
}
