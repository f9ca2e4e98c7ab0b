using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class QualityChooserTests : IDisposable
{
    /// <summary>Slow frames lower the quality within 6 s. Fast ones raise it after 8 s, or after 31 s if that failed once.</summary>
    private const double SlowFrame = 0.04, FastFrame = 0.016;

    /// <summary>Without a graphics card, the quality is medium at first.</summary>
    private readonly QualityChooser chooser = new("llvmpipe (LLVM 15.0.6, 256 bits)");
    private LoadedScene scene = new("First", 1);
    private double now = 100;

    public QualityChooserTests() => Quality.IsAutomatic = true;

    /// <summary>Returns the quality after so many seconds.</summary>
    private QualityLevel Play(double seconds, double frameTime)
    {
        for (var end = now + seconds; now < end; now += frameTime) chooser.Watch(now, scene);
        return Quality.Level;
    }

    private void NextScene() => scene = new LoadedScene("Next", scene.Id + 1);

    [Fact]
    public void A_slow_start_does_not_lower_the_quality()
    {
        Assert.Equal(QualityLevel.Medium, Play(1.4, frameTime: 0.09));
        Assert.Equal(QualityLevel.Medium, Play(20, FastFrame));
    }

    [Fact]
    public void Very_slow_frames_lower_the_quality_within_seconds() => Assert.Equal(QualityLevel.Low, Play(8, frameTime: 0.3));

    [Fact]
    public void A_hidden_window_that_is_drawn_once_a_second_keeps_its_quality() =>
        Assert.Equal(QualityLevel.Medium, Play(20, frameTime: 0.998));

    [Fact]
    public void Slow_frames_lower_the_quality_and_it_rises_again_in_the_next_scene()
    {
        Assert.Equal(QualityLevel.Low, Play(6, SlowFrame));
        Assert.Equal(QualityLevel.Low, Play(4, FastFrame));

        NextScene();
        Assert.Equal(QualityLevel.Medium, Play(10, FastFrame));
    }

    [Fact]
    public void Fast_frames_raise_the_quality_but_later_if_that_has_failed_before()
    {
        Play(6, SlowFrame);
        Assert.Equal(QualityLevel.Medium, Play(10, FastFrame));
        Assert.Equal(QualityLevel.Low, Play(6, SlowFrame));

        // Now 25 s aren't enough, even with a new scene, which usually raises the quality.
        Play(10, FastFrame);
        NextScene();
        Assert.Equal(QualityLevel.Low, Play(15, FastFrame));

        Assert.Equal(QualityLevel.Medium, Play(15, FastFrame));
    }

    public void Dispose()
    {
        Quality.Level = QualityLevel.Medium;
        Quality.IsAutomatic = true;
    }
}
