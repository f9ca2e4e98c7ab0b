using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Manages the players' cameras, their viewports in split screen, and their common background colour.</summary>
public sealed class CameraManager : Component
{
    public enum Mode { Splitscreen, Shared }

    /// <summary>Half the gap between two viewports, as a fraction of the screen's width.</summary>
    public float splitscreenOffset;

    private const int BackgroundDepth = -1000;
    private const float ShakeRoughness = 4;

    /// <summary>Time in which a camera shake builds up, as a fraction of its duration.</summary>
    private const float ShakeFadeIn = 0.1f;

    /// <summary>The players' cameras in the order of their viewports. Null where a camera was removed.</summary>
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

            // Reuse the index that was freed last, so that the other cameras keep their viewports.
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

    /// <summary>Removes all cameras and forgets their order on the screen.</summary>
    public void RemoveAll()
    {
        cameraMap.Clear();
        freeIndices.Clear();
        forceUpdate = true;
    }

    /// <summary>All cameras in the order of their viewports. A shared camera is included only once.</summary>
    public List<Camera> Cameras => [.. cameraMap.Where(entry => entry != null).Select(entry => entry!.Value.Camera).Distinct()];

    /// <summary>Background colour of all cameras. Also determines the fog, the ambient light and the pattern below the level.</summary>
    public Color Background
    {
        get => background;
        set
        {
            SetCameraBackgrounds(value);
            if (backgroundCam == null) backgroundCam = MakeBackgroundCamera();
            Atmosphere.UseBackground(background);
        }
    }

    /// <summary>Sets the background colour of all current and future cameras, without changing the fog.</summary>
    public void SetCameraBackgrounds(Color color)
    {
        // Levels may define a transparent colour, but only cameras that render into a texture support it.
        background = color.WithAlpha(1);
        foreach (var entry in cameraMap) entry?.Camera.BackgroundColor = background;
    }

    /// <summary>Creates a camera that only clears the window to black, which is visible in the gaps between the viewports.</summary>
    private static SceneObject MakeBackgroundCamera()
    {
        var root = new SceneObject("camera Background");
        var camera = root.AddComponent<Camera>();
        camera.Depth = BackgroundDepth;
        camera.CullingMask = 0;
        camera.BackgroundColor = Color.Black;
        return root;
    }

    /// <summary>Updates the viewports if cameras were added or removed, or if the gap between the viewports has changed.</summary>
    protected override void Update()
    {
        const float tolerance = 0.00001f;
        var offset = new Vector2(splitscreenOffset, splitscreenOffset * Screen.Width / Screen.Height);
        if (!forceUpdate && (offset - lastOffset).Length < tolerance) return;

        lastOffset = offset;
        forceUpdate = false;
        var all = Cameras;
        var viewports = GetViewports(all.Count, offset);
        for (var i = 0; i < viewports.Length; i++) all[i].Viewport = viewports[i];

        // In split screen, a touch controls the player whose viewport it started in.
        SwipeSteering.ForgetViews();
        foreach (var entry in cameraMap)
            if (entry is { } shown && shown.Slot != PlayerSlot.None) SwipeSteering.For(shown.Slot).View = shown.Camera.Viewport;
    }

    /// <summary>Returns the viewports for one to four cameras.</summary>
    /// <param name="halfGap">Half the gap between two viewports, as a fraction of the screen's size.</param>
    public static Rect[] GetViewports(int count, Vector2 halfGap)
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

    /// <summary>Shakes the cameras of all balls within the radius. The shake is stronger for closer balls.</summary>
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
