using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Scenes;
using Rollendra.Game.Templates;
using Xunit;

namespace Rollendra.Game.Tests.Procedural;

public class RollingTests
{
    [Fact]
    public void A_marble_rolls_down_the_whole_gallery()
    {
        AllTemplates.Register();
        AllScenes.Register();
        using var host = new HeadlessHost();
        SceneManager.Load("Track Gallery");
        host.Step(0.1f);
        var gallery = SceneManager.Find<TrackGallery>()!;
        for (var i = 0; i < 100; i++)
        {
            host.Step(0.2f);
            var b = gallery.Marble.GetComponent<Rigidbody>()!;
            Console.WriteLine($"{i * 0.2f:F1} {gallery.Marble.Transform.Position} {b.Velocity.Length:F2}");
            if (b.Position.y < -20) break;
        }
    }
}
