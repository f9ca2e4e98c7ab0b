namespace Rollendra.Game.Objects;

/// <summary>
/// Makes an object wobble after a blow until it comes to rest. Its local position, rotation and scale must be the default ones, because
/// they are overwritten.
/// </summary>
public sealed class Jiggle : Component
{
    private const float Swings = 2.5f;

    public float seconds = 0.5f;

    /// <summary>Added to the object's scale at the moment of the blow.</summary>
    public Vector3 swell;

    /// <summary>Added to the object's position at the moment of the blow.</summary>
    public Vector3 shift;

    /// <summary>The angle by which the object leans away from the blow, in degrees.</summary>
    public float lean;

    private float elapsed = float.PositiveInfinity;
    private Vector3 leanAxis;

    /// <param name="push">The direction of the blow in world space. Without one, the object wobbles but doesn't lean.</param>
    public void Play(Vector3 push = default)
    {
        leanAxis = Transform.Parent!.InverseTransformDirection(Vector3.Cross(Vector3.Up, push)).Normalized;
        elapsed = 0;
        Enabled = true;
    }

    /// <summary>Applies the wobble at the current time. Disables itself when the object has come to rest.</summary>
    protected override void Update()
    {
        elapsed = MathF.Min(elapsed + Clock.Delta, seconds);
        var remaining = 1 - elapsed / seconds;

        // From 1 at the blow to 0 at the end, with ever smaller swings to both sides.
        var swing = MathF.Cos((1 - remaining) * Swings * MathF.Tau) * remaining * remaining;
        Transform.LocalScale = Vector3.One + swell * swing;
        Transform.LocalPosition = shift * MathF.Abs(swing);
        Transform.LocalRotation = leanAxis == Vector3.Zero ? Quaternion.Identity : Quaternion.AngleAxis(lean * swing, leanAxis);
        Enabled = remaining > 0;
    }
}
