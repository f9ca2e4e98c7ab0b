using Rollendra.Engine.Editing;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Editor;

/// <summary>Turns the editor's camera to look along an axis, and hides gizmo handles that point towards the camera.</summary>
public sealed class CameraControls : Component
{
    private const float SwingSeconds = 0.33f;

    private static readonly Vector3[] axises = [Vector3.Right, Vector3.Up, Vector3.Forward];
    private static readonly GizmoKind[] gizmosWithShafts = [GizmoKind.Translation, GizmoKind.Scale];

    public EditorTools tools = null!;

    /// <summary>Handles are hidden if the angle between them and the viewing direction is smaller than this, in degrees.</summary>
    public float lockAngleDeg = 5;

    private Tween? swing;

    public void Right() => align(Vector3.Left);

    public void Left() => align(Vector3.Right);

    public void Top() => align(Vector3.Down);

    public void Bottom() => align(Vector3.Up);

    public void Front() => align(Vector3.Back);

    public void Back() => align(Vector3.Forward);

    /// <summary>Turns the camera smoothly until it looks along the axis.</summary>
    public void align(Vector3 axis)
    {
        var from = tools.Camera.Transform.Rotation;
        var to = Quaternion.LookRotation(axis);
        swing?.Kill();
        swing = Tween.Run(Turn, SwingSeconds).On(TweenClock.Real).OwnedBy(this);

        void Turn(float fraction)
        {
            tools.Camera.TurnTo(Quaternion.Slerp(from, to, fraction));
            tools.FocusSelection();
        }
    }

    /// <summary>Hides handles that point almost straight towards the camera or away from it, because they can't be dragged.</summary>
    protected override void AfterUpdate()
    {
        // Compares cosines instead of angles: the smaller the angle, the larger its cosine.
        var lineOfSight = tools.Camera.Transform.Forward;
        var largestCosine = MathF.Cos(float.DegreesToRadians(lockAngleDeg));
        foreach (var kind in gizmosWithShafts)
        {
            var gizmo = tools.Gizmo(kind);
            for (var axis = 0; axis < axises.Length; axis++)
            {
                var cosine = MathF.Abs(Vector3.Dot(gizmo.Rotation * axises[axis], lineOfSight));
                gizmo.SetAxisVisible(axis, cosine <= largestCosine);
            }
        }
    }
}
