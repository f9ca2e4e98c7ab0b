/*
 * Steps a windowless host or orders pictures, and then checks where cameras stand and what state
 * they are left in. The first tests cover following a ball and fitting a sphere into the view. The
 * later ones run snapshot components, which change a camera for each picture, hand the result to a
 * hook or callback and put the camera back. These pictures are finished when Render returns, so
 * the tests need no further frames for them.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public sealed class CameraTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each one gets its own host
    /// and Dispose ends it.
    /// </summary>
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(true, true, 8, 2)]
    [InlineData(true, false, 5, 2)]
    [InlineData(false, true, 8, 8)]
    [InlineData(false, false, 5, 5)]
    public void Camera_follows_only_in_the_allowed_directions(
        bool canDecrease, bool canIncrease, float afterMoveTo8, float afterMoveTo2)
    {
        var ball = new SceneObject().Transform;
        var camera = new SceneObject().AddComponent<Follow>();
        camera.Following = ball;
        // Without smoothing, a single frame brings the camera to its target.
        camera.SmoothFollow = false;
        var offset = camera.Offset = new Vector3(0, 3, -4);
        // Lies between the two places of the ball, 8 and 2, so that each move tests one direction.
        // If only decreasing is allowed, the target stays at 5 for the first move and goes to 2
        // with the second.
        camera.targetPosition = new Vector3(5, 0, 5);

        // Along x, "positive" allows movement towards smaller values, but along z towards larger ones.
        camera.positiveX = camera.negativeZ = canDecrease;
        camera.negativeX = camera.positiveZ = canIncrease;

        foreach (var (coordinate, expected) in new[] { (8, afterMoveTo8), (2, afterMoveTo2) })
        {
            ball.Position = new Vector3(coordinate, 1, coordinate);
            host.Step();
            // The height isn't restricted, so it follows the ball to 1 in every case.
            var expectedTarget = new Vector3(expected, 1, expected);
            Assert.Equal(expectedTarget, camera.targetPosition);
            Assert.True(camera.Transform.Position == expectedTarget + offset);
        }

        // The camera looks back along its offset: (0, -3, 4) divided by its length 5 is (0, -0.6,
        // 0.8).
        Assert.True((camera.Transform.Forward - new Vector3(0, -0.6f, 0.8f)).Length < 1e-5f);
    }

    [Fact]
    public void Smooth_camera_reaches_a_destroyed_ball_and_stops_in_a_pause()
    {
        var ball = new SceneObject { Transform = { Position = new Vector3(10, 0, 100) } };
        var camera = new SceneObject { Transform = { Position = new Vector3(0, 0, 100) } }.AddComponent<Follow>();
        camera.Following = ball.Transform;
        camera.FollowSpeed = 5;
        var moves = 0;
        camera.OnPositionUpdate += () => moves++;

        // A frame lasts 0.02 seconds, so the camera covers 0.02 * 5 = a tenth of the way.
        host.Step();
        // A tenth of the way from 0 to 10 is 1.
        Assert.InRange(camera.Transform.Position.x, 0.99f, 1.01f);

        // From here on the camera has only its last target position to go by.
        EngineObject.DestroyNow(ball);
        host.Step(3);
        Assert.True((camera.Transform.Position - new Vector3(10, 0, 100)).Length < 0.01f);
        // One first frame, then 3 seconds of 50 frames each. The event comes with every frame,
        // even when hardly any distance is left.
        Assert.Equal(1 + 3 * 50, moves);

        // In a pause, the camera doesn't move.
        Clock.Scale = 0;
        // Gives the camera a reason to move: if time went on, one frame would take it from 10 to
        // about 9, outside the range below.
        camera.targetPosition = Vector3.Zero;
        host.Step();
        Assert.InRange(camera.Transform.Position.x, 9.9f, 10);
    }

    /// <summary>
    /// A perspective camera sees 60° of height and keeps its orthographic size, 5. An orthographic one stands 0.3 before the sphere.
    /// </summary>
    [Theory]
    [InlineData(1600, 900, false, 2, 5)] // 1 / sin(60° / 2)
    [InlineData(450, 900, false, 3.6f, 5)] // 1 / sin(32° / 2)
    [InlineData(450, 900, true, 1.3f, 2)]
    [InlineData(1800, 900, true, 1.3f, 1)]
    public void Sphere_fills_the_narrower_side_of_the_view(
        int width, int height, bool orthographic, float expectedDistance, float expectedSize)
    {
        var camera = new SceneObject().AddComponent<Camera>();
        camera.TargetTexture = new RenderTexture(width, height);
        camera.Orthographic = orthographic;
        camera.FillCameraView(Vector3.Right, 1);
        Assert.Equal(expectedDistance, (camera.Transform.Position - Vector3.Right).Length, 1);
        // The size is half the height of the view. At 450 by 900 the half width is only half the
        // size, so a radius of 1 needs size 2. In the wide view the height is the limit, and 1 is
        // enough.
        Assert.Equal(expectedSize, camera.OrthographicSize);
    }

    /// <summary>While it takes picture "a", it orders "bad", which fails, and then "c".</summary>
    private sealed class Photographer : CameraSnapshot<string>
    {
        [NotStored] public readonly List<string> Calls = [];

        protected override void OnJobAdded(RenderJob job) => Calls.Add("add " + job.Payload);

        /// <summary>
        /// The camera is altered before "bad" throws, so the failure happens with changed settings
        /// in place.
        /// </summary>
        protected override void OnPreSnapshot(RenderJob job)
        {
            Calls.Add("before " + job.Payload);
            Camera.TargetTexture = new RenderTexture(4, 2);
            Camera.CullingMask = 0;
            // Ordering a picture during another one only queues it: "add bad" is recorded at once,
            // but "before bad" comes after "a" is done.
            if (job.Payload == "a") Render("bad", TextureFormat.RGB24, false);
            if (job.Payload == "bad") throw new InvalidOperationException("no film");
        }

        protected override void OnPostSnapshot(RenderJob job, Texture2D texture)
        {
            Calls.Add($"after {job.Payload}, {texture.Width} wide, {texture.Format}");
            // The next order is placed only after the camera has its own settings back.
            RestoreCamera();
            if (job.Payload == "a") Render("c", TextureFormat.RGB24, false);
        }
    }

    [Fact]
    public void Pictures_are_taken_in_turn_and_the_camera_is_restored()
    {
        // The exception from "bad" ends up in the log and doesn't reach the caller of Render, so
        // it has to be announced here.
        LoggedErrors.Expect("no film");
        var photographer = new SceneObject().AddComponent<Photographer>();
        var camera = photographer.Camera = new SceneObject().AddComponent<Camera>();

        // This one call also works through the pictures ordered along the way.
        photographer.Render("a", TextureFormat.RGBA32, false);

        Assert.Equal(
            ["add a", "before a", "add bad", "after a, 4 wide, RGBA32", "add c", "before bad", "before c", "after c, 4 wide, RGB24"],
            photographer.Calls);
        Assert.True(camera.Enabled);
        Assert.Equal((Layers.All, null), (camera.CullingMask, camera.TargetTexture));
    }

    [Fact]
    public void Backdrop_has_the_windows_proportions_and_leaves_its_effects_off()
    {
        // Screen is static, so its size is kept here and put back at the end for other tests.
        var (width, height) = (Screen.Width, Screen.Height);
        var snapshot = new SceneObject().AddComponent<EffectSnapshot>();
        snapshot.Camera = new SceneObject().AddComponent<Camera>();
        var effect = new SceneObject().AddComponent<Light>();
        // Starts switched off, to show that taking a picture doesn't switch on an effect that was
        // off before.
        effect.Enabled = false;
        snapshot.effects = [effect];

        // A backdrop is always 664 pixels high.
        foreach (var (window, expected) in new[] { ((1920, 1080), (664 * 1920 / 1080, 664)), ((1000, 1000), (664, 664)) })
        {
            Screen.Resize(window.Item1, window.Item2);
            Texture2D? picture = null;
            snapshot.Render(texture => picture = texture, TextureFormat.RGB24, false);
            // The expected width uses integer division: 664 * 1920 / 1080 is 1180, with the
            // fraction cut off.
            Assert.Equal(expected, (picture!.Width, picture.Height));
            Assert.Equal((true, false), (snapshot.Camera.Enabled, effect.Enabled));
        }

        Screen.Resize(width, height);
    }

    [Fact]
    public void A_thumbnail_shows_the_top_of_a_tower()
    {
        var thumbnails = new SceneObject().AddComponent<RenderMesh>();
        var camera = thumbnails.Camera = new SceneObject().AddComponent<Camera>();
        thumbnails.clampBoundsToCube = true;
        var tower = new SceneObject { Active = false };
        var mesh = new SceneObject("", tower.Transform);
        // Its layer excludes it from the picture. It is moved far to the side below, so the view
        // would be much wider and off centre if its bounds counted.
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
        // Visible parts are moved to the preview layer, the only one the camera draws, while
        // ignored parts keep theirs.
        Assert.Equal((Layers.BlockPreview, Layers.RenderMeshIgnore), (mesh.Layer, hidden.Layer));
        Assert.Equal(1u << Layers.BlockPreview, camera.CullingMask);

        // The top is a cube with sides of 4 below height 15. With a margin, a view of 60° holds it at the distance 4 / sin(30°).
        var center = camera.WorldToViewportPoint(new Vector3(0, 15 - 4 / 2, 0));
        // The mesh is 30 high around the origin, so it ends at y = 15 and the cube's centre is at
        // 13. That point must appear in the middle of the picture, 8 in front of the camera.
        Assert.Equal((0.5f, 0.5f, 8), (MathF.Round(center.x, 3), MathF.Round(center.y, 3), MathF.Round(center.z, 3)));
    }
}
