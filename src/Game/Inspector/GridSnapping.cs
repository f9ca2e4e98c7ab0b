using Rollendra.Engine.Editing;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>Keeps blocks on the grid whose steps the author has chosen.</summary>
internal static class GridSnapping
{
    private static BuilderSettingsManager Steps => SettingsManager.Instance.BuilderSettingsManager;

    /// <summary>Passes the steps on to the gizmos, now and whenever the author changes them.</summary>
    public static void Connect(EditorTools tools, EngineObject owner)
    {
        Follow(Steps.PositionSnap, GizmoKind.Translation);
        Follow(Steps.PositionSnap, GizmoKind.VolumeScale);
        Follow(Steps.RotationSnap, GizmoKind.Rotation);
        Follow(Steps.ScaleSnap, GizmoKind.Scale);
        SetSnapping(tools, on: true);

        void Follow(PropertyBinding<float> step, GizmoKind kind) =>
            step.BindProperty(new SetOnlyBinding<float>(value => tools.Gizmo(kind).Step = value), owner: owner);
    }

    public static void SetSnapping(EditorTools tools, bool on)
    {
        foreach (var kind in Enum.GetValues<GizmoKind>()) tools.Gizmo(kind).ForceSnap = on;
    }

    /// <summary>Snaps a block to the grid. A scale that would be rounded to 0 is left as it is, because the block would vanish.</summary>
    public static void Snap(TransformComponent transform)
    {
        if (transform is not { Position: { } position, Rotation: { } rotation, Scale: { } scale }) return;

        position.Value = Snapped(position.Value, Steps.PositionSnap.Value);
        rotation.Value = Snapped(rotation.Value, Steps.RotationSnap.Value);
        var before = scale.Value;
        var after = Snapped(before, Steps.ScaleSnap.Value);
        scale.Value = new Vector3(Kept(before.x, after.x), Kept(before.y, after.y), Kept(before.z, after.z));

        static float Kept(float before, float after) => after == 0 ? before : after;
    }

    private static Vector3 Snapped(Vector3 value, float step) => step > 0 ? value.Snap(step) : value;
}
