/*
 * Opens each .ogg file below the assets' sounds folder by its bare name through Sounds.Find and
 * checks its length and the log, then checks how one name stands for several variants.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class SoundsTests
{
    [Fact]
    public void Every_sound_that_ships_can_be_opened()
    {
        using var heard = new LogRecorder();
        var files = Directory.GetFiles(Path.Combine(Application.AssetsFolder, "sounds"), "*.ogg", SearchOption.AllDirectories)
            .Select(Path.GetFileNameWithoutExtension).ToList();
        Assert.All(files, name => Assert.InRange(Sounds.Find(name!).Length, 0.15f, 100));
        Assert.Empty(heard.Problems);
        // Assert.All passes on an empty list, so a folder without sounds has to fail here.
        Assert.NotEmpty(files);
    }

    [Fact]
    public void Variants_are_one_sound()
    {
        Assert.Equal(4, Sounds.Variants("ball-contact").Length);
        Assert.Same(Sounds.Find("ball-contact"), Sounds.Find("ball-contact"));
        Assert.Empty(Sounds.Variants("theme"));
    }
}
