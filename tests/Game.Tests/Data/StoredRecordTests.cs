/*
 * Saves small records in a temporary folder, disturbs the file or the save, and reads the result
 * with a new Data object, so that the disk is compared and not the memory. SetAndSave gives a
 * record a single campaign whose name identifies it, and LoadNames returns the names found, or an
 * empty text for a fresh record. Progress connects both to the encrypted file. The last two tests
 * check the encryption and the preferences directly.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Data;

/// <summary>What was stored once is never lost: not by a crash, a full disk or a damaged file.</summary>
public sealed class StoredRecordTests : IDisposable
{
    /// <summary>
    /// Has 13 characters, since the encryption refuses fewer than 12.
    /// </summary>
    private const string Password = "a device's id";
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    /// <summary>
    /// The folder can be chosen so that copies of the whole disk can be read in the same way.
    /// </summary>
    private Data<GameProgress> Progress(string folder = "disk", bool asyncSave = false) => new(
        new EncryptJsonIoLayer(new FileJsonLayer { Path = temp[folder + "/Saves/save.json.enc"] }, Password),
        () => new GameProgress(), asyncSave);

    /// <summary>
    /// Not a mere look at the file: loading creates a missing file and puts a damaged one aside.
    /// </summary>
    private string LoadNames(string folder = "disk")
    {
        var progress = Progress(folder);
        progress.Load();
        return string.Join(",", progress.Value.CampainProgress.Keys);
    }

    /// <summary>
    /// Replaces the dictionary instead of adding to it, so the record contains this name and no
    /// earlier one.
    /// </summary>
    private static void SetAndSave(Data<GameProgress> progress, string name)
    {
        progress.Value.CampainProgress = new() { [name] = new CampaignProgress() };
        progress.Save();
    }

    [Fact]
    public void An_interrupted_save_leaves_the_old_or_the_new_record()
    {
        var progress = Progress();
        SetAndSave(progress, "new");
        // Takes the finished bytes of "new" before "old" overwrites them, so that the test can
        // write them itself in two pieces.
        var next = File.ReadAllBytes(temp["disk/Saves/save.json.enc"]);
        SetAndSave(progress, "old");

        var stops = 0;
        // Copies the folder as a crash at this moment would leave it, to stop0, stop1 and so on.
        void Stop() => Rollendra.Game.Core.Utils.CopyDirectory(temp["disk"], temp[$"stop{stops++}"]);
        SafeFile.Write(temp["disk/Saves/save.json.enc"], stream =>
        {
            Stop();
            stream.Write(next.AsSpan(0, 100));
            // Without this, the bytes could still be in the stream's buffer and missing from the
            // copy.
            stream.Flush();
            Stop();
            stream.Write(next.AsSpan(100));
            stream.Flush();
            Stop();
        });
        Stop();

        // The third copy is made when all bytes are written, yet still gives "old": the new
        // content takes effect only after the callback has returned.
        Assert.Equal(["old", "old", "old", "new"], Enumerable.Range(0, stops).Select(stop => LoadNames($"stop{stop}")));
    }

    [Fact]
    public void A_full_disk_leaves_the_old_record()
    {
        LoggedErrors.Allow("No space left");
        Assert.SkipUnless(File.Exists("/dev/full"), "Needs a device that is always full.");
        var progress = Progress();
        SetAndSave(progress, "old");

        // Every save writes this file first.
        File.CreateSymbolicLink(temp[$"disk/Saves/save.json.enc.{Environment.ProcessId}.new"], "/dev/full");
        // The write ends up in the full device and fails. Save must not throw, or the test would
        // stop here.
        SetAndSave(progress, "new");

        Assert.Equal("old", LoadNames());
        SetAndSave(progress, "newer"); // The failed save has deleted the link.
        Assert.Equal("newer", LoadNames());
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
        Assert.Equal("", LoadNames());
        // Also excludes leftovers of the save, and a copy put aside because LoadNames couldn't
        // read the file that the first load made.
        Assert.Single(temp.Files());
    }

    [Theory]
    [InlineData("no Base64 at all")]
    [InlineData("")]
    [InlineData("AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA")]
    public void A_damaged_file_is_kept_under_another_name(string damaged)
    {
        LoggedErrors.Expect("Exception");
        temp.WithFiles($"disk/Saves/save.json.enc={damaged}");
        Assert.Equal("", LoadNames());
        Assert.Contains($"disk/Saves/save.json.enc.unreadable={damaged}", temp.Files());

        // Damages the file a second time. The next copy gets the number 2, so it doesn't overwrite
        // the first.
        File.WriteAllText(temp["disk/Saves/save.json.enc"], "again");
        Assert.Equal("", LoadNames());
        Assert.Contains("disk/Saves/save.json.enc.unreadable2=again", temp.Files());
    }

    [Fact]
    public void An_error_of_a_listener_does_not_reset_the_record()
    {
        LoggedErrors.Expect("own fault");
        SetAndSave(Progress(), "kept");
        var progress = Progress();
        progress.OnLoad += () => throw new InvalidOperationException("A listener's own fault.");
        // The exception must be logged and not reach this test. If it were taken for a damaged
        // file, a fresh record would replace "kept".
        progress.Load();

        Assert.True(progress.Value.CampainProgress.ContainsKey("kept"));
        Assert.Equal("kept", LoadNames());
    }

    [Fact]
    public void Saving_in_the_background_writes_the_record_as_it_was_when_last_saved()
    {
        var progress = Progress(asyncSave: true);
        // Saves follow each other without waiting, and the last one has to win.
        for (var i = 0; i < 20; i++) SetAndSave(progress, $"{i}");
        progress.Value.CampainProgress.Clear(); // This change isn't saved.
        // Waits for the pending writes. Otherwise an older record, or none, could be read below.
        Background.Finish();

        Assert.Equal("19", LoadNames());
        Assert.Single(temp.Files());
    }

    [Fact]
    public void Only_unchanged_text_can_be_decrypted_with_its_password()
    {
        var first = AESGCM.SimpleEncryptWithPassword("{}", Password);
        var second = AESGCM.SimpleEncryptWithPassword("{}", Password);
        // Equal texts give different results, because each encryption uses new random bytes.
        Assert.NotEqual(first, second);
        Assert.Equal("{}", AESGCM.SimpleDecryptWithPassword(first, Password));
        Assert.Null(AESGCM.SimpleDecryptWithPassword(first, "another device"));

        // A byte of each part: the salt, a random number, the text and its signature.
        var blob = Convert.FromBase64String(first);
        Assert.Equal(16 + 16 + "{}".Length + 16, blob.Length);
        // With 2 bytes of text the parts start at 0, 16, 32 and 34, and 49 is the last byte of the
        // signature.
        foreach (var index in new[] { 0, 16, 32, 49 })
        {
            // A fresh copy for each round, so that exactly one bit differs from the valid data.
            var changed = blob.ToArray();
            changed[index] ^= 1;
            Assert.Null(AESGCM.SimpleDecryptWithPassword(changed, Password));
        }

        // The payload stays readable in front of the encrypted data, and its length of 3 must be
        // given to decrypt the rest.
        var withPayload = AESGCM.SimpleEncryptWithPassword([1, 2], Password, [7, 8, 9]);
        Assert.Equal([7, 8, 9], withPayload[..3]);
        Assert.Equal([1, 2], AESGCM.SimpleDecryptWithPassword(withPayload, Password, 3)!);
        Assert.StartsWith("Must have a password of at least 12 characters!",
            Assert.Throws<ArgumentException>(() => AESGCM.SimpleEncryptWithPassword("{}", "elevenchars")).Message);
    }

    [Fact]
    public void Preferences_are_saved_and_may_contain_typed_numbers()
    {
        var preferences = new FilePreferences(temp["prefs.json"]);
        Assert.Equal(0.5f, preferences.GetFloat("CanvasScale", 0.5f));
        preferences.SetFloat("CanvasScale", 0.25f);
        preferences.SetString("Typed", " 1,000.5 ");
        preferences.SetString("Word", "abc");
        // A stored null is a value of its own: reading it returns null and not the default.
        preferences.SetString("Null", null);
        preferences.Save();

        const float fallback = 7;
        var read = new FilePreferences(temp["prefs.json"]);
        // Spaces and the thousands separator are accepted in "Typed", while "abc" isn't a number
        // and gives the fallback.
        Assert.Equal([0.25f, 1000.5f, fallback], new[] { "CanvasScale", "Typed", "Word" }.Select(key => read.GetFloat(key, fallback)));
        Assert.Null(read.GetString("Null", "default"));

        // A broken file is kept under another name.
        LoggedErrors.Expect("Exception");
        File.WriteAllText(temp["prefs.json"], "{ \"half");
        new FilePreferences(temp["prefs.json"]).Save();
        Assert.Equal(["prefs.json.unreadable={ \"half", "prefs.json={}"], temp.Files());
    }
}
