using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using SDL;
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

/// <summary>Draws real pictures, so that tests can look at their pixels: on Linux without a screen, elsewhere in a small window.</summary>
internal sealed class DrawnScene : IDisposable
{
    private const int Width = 160;
    private const int Height = 90;

    private readonly GameWindow window;
    private readonly HeadlessHost host;
    private readonly WorldPainter painter;

    public DrawnScene(QualityLevel quality = QualityLevel.Low)
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "Only a program's first thread can open a window there, and tests run on others.");
        if (OperatingSystem.IsLinux()) SDL3.SDL_SetHint("SDL_VIDEO_DRIVER", "offscreen");
        host = new HeadlessHost();
        window = new GameWindow(new AppOptions { Width = Width, Height = Height });

        // Some systems make so small a window larger.
        Screen.Resize(Width, Height);
        painter = new WorldPainter(window.Gl);
        Quality.Level = quality;
        Atmosphere.Reset();
        Atmosphere.Fog = false;
    }

    public MaterialTable Materials => new(window.Gl);

    public ShaderLibrary Shaders => new(window.Gl);

    /// <summary>Looks straight down from 10 units above; 16 by 9 units are seen.</summary>
    public static Camera LookDown()
    {
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Orthographic = true;
        camera.OrthographicSize = 4.5f;
        camera.BackgroundColor = Color.Black;
        camera.Transform.SetPositionAndRotation(new Vector3(0, 10, 0), Quaternion.Euler(90, 0, 0));
        return camera;
    }

    /// <summary>Adds an object. It gets the material twice, because a cube's top can have its own.</summary>
    public static MeshRenderer Show(Mesh mesh, Material material, Vector3 position = default, float size = 1)
    {
        var item = new SceneObject(mesh.Name);
        item.AddComponent<MeshFilter>().SharedMesh = mesh;
        var renderer = item.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = [material, material];
        item.Transform.Position = position;
        item.Transform.LocalScale = Vector3.One * size;
        return renderer;
    }

    public static Material Plain(uint color) => new(Material.Unlit) { Color = Color.Rgb(color) };

    public static void MakeTransparent(Material material) => material.SetFloat("_DstBlend", 10);

    /// <summary>Plays this long, but at least one frame, and draws the last one.</summary>
    public Texture2D Draw(float seconds = 0)
    {
        host.Step(seconds);
        painter.Draw();
        return painter.ReadScreen();
    }

    /// <summary>The colour at a place of the ground below the camera of <see cref="LookDown"/>.</summary>
    public static Color ColorAt(Texture2D picture, float x, float z) =>
        picture.GetPixel((int)(Width / 2 + x * 10), (int)(Height / 2 + z * 10));

    public static void AssertNear(uint expected, Color seen, float tolerance = 0.02f)
    {
        var wanted = Color.Rgb(expected);
        var difference = MathF.Max(MathF.Abs(wanted.r - seen.r), MathF.Max(MathF.Abs(wanted.g - seen.g), MathF.Abs(wanted.b - seen.b)));
        Assert.True(difference <= tolerance, $"Expected {wanted}, saw {seen}.");
    }

    public void Dispose()
    {
        LevelStage.Release();
        host.Dispose();
        painter.Dispose();
        window.Dispose();
    }
}
