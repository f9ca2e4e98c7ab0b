using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class QualityChooserTests : IDisposable
{
    private readonly QualityChooser chooser = new("llvmpipe (LLVM 15.0.6, 256 bits)");
    private LoadedScene scene = new("First", 1);
    private double now = 100;

    public QualityChooserTests() => Quality.IsAutomatic = true;

    private QualityLevel Play(double seconds, double frame)
    {
        for (var end = now + seconds; now < end; now += frame) chooser.Watch(now, scene);
        return Quality.Level;
    }

    private void NextScene() => scene = new LoadedScene("Next", scene.Id + 1);

    [Fact]
    public void A_slow_start_costs_no_quality()
    {
        Assert.Equal(QualityLevel.Medium, Play(1.4, 0.09));
        Assert.Equal(QualityLevel.Medium, Play(20, 0.016));
    }

    [Fact]
    public void The_slowest_machine_gets_simpler_pictures_within_seconds() => Assert.Equal(QualityLevel.Low, Play(8, 0.3));

    [Fact]
    public void A_window_out_of_sight_that_is_drawn_once_a_second_costs_no_quality() =>
        Assert.Equal(QualityLevel.Medium, Play(20, 0.998));

    [Fact]
    public void Slow_pictures_become_simpler_at_once_and_better_with_a_scene_that_follows_a_fast_one()
    {
        Assert.Equal(QualityLevel.Low, Play(6, 0.04));
        Assert.Equal(QualityLevel.Low, Play(4, 0.016));

        NextScene();
        Assert.Equal(QualityLevel.Medium, Play(10, 0.016));
    }

    [Fact]
    public void Quality_comes_back_after_a_busy_moment_and_what_proves_too_much_is_tried_more_rarely()
    {
        Play(6, 0.04);
        Assert.Equal(QualityLevel.Medium, Play(10, 0.016));
        Assert.Equal(QualityLevel.Low, Play(6, 0.04));
        Play(10, 0.016);

        NextScene();
        Assert.Equal(QualityLevel.Low, Play(15, 0.016));
        Assert.Equal(QualityLevel.Medium, Play(15, 0.016));
    }

    public void Dispose()
    {
        Quality.Level = QualityLevel.Medium;
        Quality.IsAutomatic = true;
    }
}
