using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public sealed class CameraTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(true, true, 8, 2)]
    [InlineData(true, false, 5, 2)]
    [InlineData(false, true, 8, 8)]
    [InlineData(false, false, 5, 5)]
    public void Target_point_takes_over_only_the_wanted_movements(bool positive, bool negative, float afterRight, float afterLeft)
    {
        var ball = new SceneObject().Transform;
        var camera = new SceneObject().AddComponent<Follow>();
        camera.Following = ball;
        camera.SmoothFollow = false;
        camera.Offset = new Vector3(0, 3, -4);
        camera.positiveX = positive;
        camera.negativeX = negative;
        camera.negativeZ = positive;
        camera.positiveZ = negative;
        camera.targetPosition = new Vector3(5, 0, 5);

        foreach (var (axis, expected) in new[] { (8, afterRight), (2, afterLeft) })
        {
            ball.Position = new Vector3(axis, 1, axis);
            host.Step();
            Assert.Equal(new Vector3(expected, 1, expected), camera.targetPosition);
            Assert.True(camera.Transform.Position == new Vector3(expected, 4, expected - 4));
        }

        Assert.True((camera.Transform.Forward - new Vector3(0, -0.6f, 0.8f)).Length < 1e-5f);
    }

    [Fact]
    public void Smooth_camera_closes_in_and_stays_when_its_ball_is_gone()
    {
        var ball = new SceneObject { Transform = { Position = new Vector3(10, 0, 100) } };
        var camera = new SceneObject { Transform = { Position = new Vector3(0, 0, 100) } }.AddComponent<Follow>();
        camera.Following = ball.Transform;
        camera.FollowSpeed = 5;
        var moves = 0;
        camera.OnPositionUpdate += () => moves++;

        host.Step();
        Assert.InRange(camera.Transform.Position.x, 0.99f, 1.01f);
        EngineObject.DestroyNow(ball);
        host.Step(3);
        Assert.True((camera.Transform.Position - new Vector3(10, 0, 100)).Length < 0.01f);
        Assert.Equal(151, moves);

        Clock.Scale = 0;
        camera.targetPosition = Vector3.Zero;
        host.Step();
        Assert.InRange(camera.Transform.Position.x, 9.9f, 10);
    }

    [Theory]
    [InlineData(1600, 900, false, 2, 5)]
    [InlineData(450, 900, false, 3.6f, 5)]
    [InlineData(450, 900, true, 1.3f, 2)]
    [InlineData(1800, 900, true, 1.3f, 1)]
    public void Sphere_fills_the_narrower_side(int width, int height, bool orthographic, float distance, float size)
    {
        var camera = new SceneObject().AddComponent<Camera>();
        camera.TargetTexture = new RenderTexture(width, height);
        camera.Orthographic = orthographic;
        camera.FillCameraView(Vector3.Right, 1);
        Assert.Equal(distance, (camera.Transform.Position - Vector3.Right).Length, 1);
        Assert.Equal(size, camera.OrthographicSize);
    }

    private sealed class Photographer : CameraSnapshot<string>
    {
        [NotStored] public readonly List<string> Calls = [];

        protected override void OnJobAdded(RenderJob job) => Calls.Add("add " + job.Payload);

        protected override void OnPreSnapshot(RenderJob job)
        {
            Calls.Add("before " + job.Payload);
            Camera.TargetTexture = new RenderTexture(4, 2);
            Camera.CullingMask = 0;
            if (job.Payload == "a") Render("b", TextureFormat.RGB24, false);
            if (job.Payload == "b") throw new InvalidOperationException("no film");
        }

        protected override void OnPostSnapshot(RenderJob job, Texture2D texture)
        {
            Calls.Add($"after {job.Payload} {texture.Width} {texture.Format}");
            RestoreCamera();
            if (job.Payload == "a") Render("c", TextureFormat.RGB24, false);
        }
    }

    [Fact]
    public void Pictures_are_taken_in_turn_and_a_failure_leaves_the_camera_as_it_was()
    {
        LoggedErrors.Expect("no film");
        var photographer = new SceneObject().AddComponent<Photographer>();
        var camera = photographer.Camera = new SceneObject().AddComponent<Camera>();
        photographer.Render("a", TextureFormat.RGBA32, false);
        Assert.Equal(["add a", "before a", "add b", "after a 4 RGBA32", "add c", "before b", "before c", "after c 4 RGB24"],
            photographer.Calls);
        Assert.True(camera.Enabled);
        Assert.Equal((Layers.All, null), (camera.CullingMask, camera.TargetTexture));
    }

    [Fact]
    public void Backdrop_has_the_shape_of_the_window_and_effects_of_its_own()
    {
        var (width, height) = (Screen.Width, Screen.Height);
        var snapshot = new SceneObject().AddComponent<EffectSnapshot>();
        snapshot.Camera = new SceneObject().AddComponent<Camera>();
        var effect = new SceneObject().AddComponent<Light>();
        effect.Enabled = false;
        snapshot.effects = [effect];
        foreach (var (screen, expected) in new[] { ((1920, 1080), (1180, 664)), ((1000, 1000), (664, 664)) })
        {
            Screen.Resize(screen.Item1, screen.Item2);
            Texture2D? picture = null;
            snapshot.Render(texture => picture = texture, TextureFormat.RGB24, false);
            Assert.Equal(expected, (picture!.Width, picture.Height));
            Assert.Equal((true, false), (snapshot.Camera.Enabled, effect.Enabled));
        }

        Screen.Resize(width, height);
    }

    [Fact]
    public void Thumbnail_frames_its_object_alone()
    {
        var thumbnails = new SceneObject().AddComponent<RenderMesh>();
        var camera = thumbnails.Camera = new SceneObject().AddComponent<Camera>();
        thumbnails.clampBoundsToCube = true;
        var tower = new SceneObject { Active = false };
        var mesh = new SceneObject("", tower.Transform);
        var hidden = new SceneObject("", tower.Transform) { Layer = Layers.RenderMeshIgnore };
        foreach (var part in new[] { mesh, hidden })
        {
            part.AddComponent<MeshFilter>().SharedMesh = new Mesh { Bounds = new Bounds(Vector3.Zero, new Vector3(2, 30, 4)) };
            part.AddComponent<MeshRenderer>();
        }

        hidden.Transform.LocalPosition = new Vector3(99, 0, 0);
        Texture2D? picture = null;
        thumbnails.Render(
            new RenderMesh.MeshJob { Width = 64, Height = 64, ObjectFactory = () => tower, Callback = texture => picture = texture },
                TextureFormat.RGBA32, true);

        Assert.Equal((64, true), (picture!.Width, picture.MipMaps));
        Assert.Equal((Layers.BlockPreview, Layers.RenderMeshIgnore), (mesh.Layer, hidden.Layer));
        Assert.Equal(1u << Layers.BlockPreview, camera.CullingMask);
        var center = camera.WorldToViewportPoint(new Vector3(0, 13, 0));
        Assert.Equal((0.5f, 0.5f, 8), (MathF.Round(center.x, 3), MathF.Round(center.y, 3), MathF.Round(center.z, 3)));
    }
}
