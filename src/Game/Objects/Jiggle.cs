namespace Rollendra.Game.Objects;

/// <summary>
/// Makes an object wobble after a blow until it comes to rest. Its local position, rotation and scale must be the default ones, because
/// they are overwritten.
/// </summary>
public sealed class Jiggle : Component
{
    private const float Swings = 2.5f;

    public float seconds = 0.5f;

    /// <summary>What the first swing adds to the object's scale and to its position.</summary>
    public Vector3 swell;
    public Vector3 shift;

    /// <summary>The angle by which the object leans away from the blow, in degrees.</summary>
    public float lean;

    private float elapsed = float.PositiveInfinity;
    private Vector3 axis;

    /// <param name="push">The direction of the blow in world space.</param>
    public void Play(Vector3 push = default)
    {
        axis = Transform.Parent!.InverseTransformDirection(Vector3.Cross(Vector3.Up, push)).Normalized;
        elapsed = 0;
        Enabled = true;
    }

    protected override void Update()
    {
        elapsed = MathF.Min(elapsed + Clock.Delta, seconds);
        var left = 1 - elapsed / seconds;
        var swing = MathF.Cos((1 - left) * Swings * MathF.Tau) * left * left;
        Transform.LocalScale = Vector3.One + swell * swing;
        Transform.LocalPosition = shift * MathF.Abs(swing);
        Transform.LocalRotation = axis == Vector3.Zero ? Quaternion.Identity : Quaternion.AngleAxis(lean * swing, axis);
        Enabled = left > 0;
    }
}
