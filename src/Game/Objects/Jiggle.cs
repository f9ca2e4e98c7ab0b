namespace Rollendra.Game.Objects;

/// <summary>
/// Makes a part of a toy spring about after a blow until it comes to rest. The part's local position, rotation and scale must be the
/// default ones, because they are overwritten.
/// </summary>
public sealed class Jiggle : Component
{
    private const float Swings = 2.5f;

    public float seconds = 0.5f;

    /// <summary>What the first swing adds to the part's scale and to its position.</summary>
    public Vector3 swell;
    public Vector3 shift;

    /// <summary>Degrees by which it leans away from the blow.</summary>
    public float lean;

    private float elapsed = float.PositiveInfinity;
    private Vector3 axis;

    /// <param name="push">Which way the blow goes, in the world.</param>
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
