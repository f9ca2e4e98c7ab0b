using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Guesses how often one view is painted over, and ends that before a frame takes seconds. Honest levels stay far below.</summary>
internal sealed class Overdraw
{
    private const float MostScreens = 400;

    /// <summary>Nothing gets more than this share of what is left, so the large things go first and the small ones stay.</summary>
    private const float LargestShare = 0.25f;

    private CameraView view = null!;
    private LoadedScene? reportedIn;
    private float left;

    /// <summary>Something was left out of this view.</summary>
    public bool IsExceeded { get; private set; }

    public void Begin(CameraView seen)
    {
        view = seen;
        left = MostScreens;
        IsExceeded = false;
    }

    /// <param name="layers">See <see cref="Layers"/>.</param>
    public bool Allows(in Bounds bounds, float layers)
    {
        var gap = Vector3.Max(Vector3.Max(bounds.Min - (Vector3)view.Eye, (Vector3)view.Eye - bounds.Max), Vector3.Zero);
        var pixel = view.Block.Eye.W * (view.Camera.Orthographic ? 1 : gap.Length);
        var share = Surface(bounds.Size) / 4 / ((double)pixel * pixel * view.Pixels.Width * view.Pixels.Height);
        var screens = layers * (share < 1 ? (float)share : 1);
        var fits = screens <= left * LargestShare;
        if (fits) left -= screens;
        else LeaveOut(bounds);
        return fits;
    }

    /// <summary>How often triangles of this area could wrap their box: 1 for a block, less for a ring, thousands for a tangle.</summary>
    public static float Layers(double area, Vector3 size) => area > 0 ? (float)(area / Surface(size)) : 0;

    public static double Area(Vector3 a, Vector3 b, Vector3 c)
    {
        var normal = Vector3.Cross(b - a, c - a);
        return Math.Sqrt((double)normal.x * normal.x + (double)normal.y * normal.y + (double)normal.z * normal.z) / 2;
    }

    private void LeaveOut(in Bounds bounds)
    {
        IsExceeded = true;
        if (reportedIn != SceneManager.Active)
            EngineLog.Warning($"Too much lies before the camera; what is at {bounds.center} is not drawn.");
        reportedIn = SceneManager.Active;
    }

    private static double Surface(Vector3 size) => 2 * ((double)size.x * size.y + (double)size.y * size.z + (double)size.z * size.x);
}
