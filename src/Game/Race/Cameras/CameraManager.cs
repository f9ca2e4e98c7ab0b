using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>The cameras of the players, side by side on one screen or shared, and their common background.</summary>
public sealed class CameraManager : Component
{
    public enum Mode { Splitscreen, Shared }

    /// <summary>Half the gap between the views, as a share of the screen's width.</summary>
    public float splitscreenOffset;

    private const int BackgroundDepth = -1000;
    private const float ShakeRoughness = 4;

    /// <summary>How long a shake takes to build up, as a fraction of its duration.</summary>
    private const float ShakeFadeIn = 0.1f;

    /// <summary>In the order of the parts of the screen; null where a camera was removed.</summary>
    private readonly List<(PlayerSlot Slot, Camera Camera)?> cameraMap = [];
    private readonly Stack<int> freeIndices = [];
    private readonly List<Collider> collidersInReach = [];
    private Color background;
    private SceneObject? backgroundCam;
    private Vector2 lastOffset;
    private bool forceUpdate;

    public static CameraManager? Instance => SceneManager.FindByTag(Tags.CameraManager)?.GetComponent<CameraManager>();

    public Camera? this[PlayerSlot slot]
    {
        get => cameraMap.Find(entry => entry?.Slot == slot)?.Camera;
        set
        {
            RemoveCamera(slot);
            if (value == null) return;

            value!.BackgroundColor = background;

            // Reuses the index that became free last, so that the other cameras keep their parts of the screen.
            if (freeIndices.TryPop(out var index)) cameraMap[index] = (slot, value);
            else cameraMap.Add((slot, value));
        }
    }

    public void RemoveCamera(PlayerSlot slot)
    {
        forceUpdate = true;
        var index = cameraMap.FindIndex(entry => entry?.Slot == slot);
        if (index < 0) return;
        cameraMap[index] = null;
        freeIndices.Push(index);
    }

    /// <summary>Cameras that are set afterwards share the screen anew, in the order in which they are set.</summary>
    public void RemoveAll()
    {
        cameraMap.Clear();
        freeIndices.Clear();
        forceUpdate = true;
    }

    /// <summary>Each camera once, in the order of their parts of the screen.</summary>
    public List<Camera> Cameras => [.. cameraMap.Where(entry => entry != null).Select(entry => entry!.Value.Camera).Distinct()];

    /// <summary>The colour behind everything, and of the fog. The shadows and the pattern on the paper below the level follow it.</summary>
    public Color Background
    {
        get => background;
        set
        {
            PaintViews(value);
            if (backgroundCam == null) backgroundCam = MakeBackgroundCamera();
            Atmosphere.UseBackground(background);
        }
    }

    /// <summary>Changes only the background, not the fog. Views that are added later get the colour, too.</summary>
    public void PaintViews(Color color)
    {
        // Ignores the alpha that a level's author typed: only cameras that draw into a texture may have a transparent background.
        background = color.WithAlpha(1);
        foreach (var entry in cameraMap) entry?.Camera.BackgroundColor = background;
    }

    /// <summary>Fills the whole window with black and draws nothing else: this is what shows in the gaps between the views.</summary>
    private static SceneObject MakeBackgroundCamera()
    {
        var root = new SceneObject("camera Background");
        var camera = root.AddComponent<Camera>();
        camera.Depth = BackgroundDepth;
        camera.CullingMask = 0;
        camera.BackgroundColor = Color.Black;
        return root;
    }

    /// <summary>Divides the screen anew if cameras have come or gone, or if the gap between the views has changed.</summary>
    protected override void Update()
    {
        const float tolerance = 0.00001f;
        var offset = new Vector2(splitscreenOffset, splitscreenOffset * Screen.Width / Screen.Height);
        if (!forceUpdate && (offset - lastOffset).Length < tolerance) return;

        lastOffset = offset;
        forceUpdate = false;
        var all = Cameras;
        var views = Views(all.Count, offset);
        for (var i = 0; i < views.Length; i++) all[i].Viewport = views[i];

        // A finger steers the ball in whose view it comes down.
        SwipeSteering.ForgetViews();
        foreach (var entry in cameraMap)
            if (entry is { } shown && shown.Slot != PlayerSlot.None) SwipeSteering.For(shown.Slot).View = shown.Camera.Viewport;
    }

    /// <summary>The parts of the screen for one to four cameras.</summary>
    /// <param name="halfGap">The distance of the views from the middle of the screen, as a fraction of its size.</param>
    public static Rect[] Views(int count, Vector2 halfGap)
    {
        var (left, right) = (0.5f - halfGap.x, 0.5f + halfGap.x);
        var (low, high) = (0.5f - halfGap.y, 0.5f + halfGap.y);
        var topLeft = new Rect(0, high, left, 1 - high);
        var topRight = new Rect(right, high, 1 - right, 1 - high);
        return count switch
        {
            1 => [new Rect(0, 0, 1, 1)],
            2 => [new Rect(0, 0, left, 1), new Rect(right, 0, 1 - right, 1)],
            3 => [topLeft, topRight, new Rect(0, 0, 1, low)],
            4 => [topLeft, topRight, new Rect(0, 0, left, low), new Rect(right, 0, 1 - right, low)],
            _ => [],
        };
    }

    /// <summary>Shakes the cameras of all balls near a point, the nearer the harder.</summary>
    public void Shake(Vector3 position, float radius, float power, float duration)
    {
        foreach (var collider in Casts.OverlapSphere(position, radius, into: collidersInReach))
        {
            if (collider.GetComponent<GameEntity>() is not { } entity) continue;
            var distance = Vector3.Distance(collider.Transform.Position, position);
            Shake(entity, Math.Clamp(power * (1 - distance / radius), 0, power), duration);
        }
    }

    public void Shake(GameEntity? entity, float power, float duration)
    {
        if (entity == null || entity!.Camera == null) return;
        entity.Camera!.GetComponent<CameraShaker>()?.ShakeOnce(power, ShakeRoughness, ShakeFadeIn * duration, duration);
    }
}
