namespace Rollendra.Game.Objects;

/// <summary>Lets a toy answer a blow like jelly: it is squashed, swings out and comes to rest.</summary>
public sealed class Recoil : Component
{
    private const float Lasts = 0.6f;
    private const float Swings = 2.5f;

    private float left;
    private float strength;

    /// <param name="depth">The share of its height that it loses at first; below 0 it is stretched.</param>
    public void Kick(float depth = 0.25f)
    {
        strength = depth;
        left = Lasts;
    }

    protected override void Update()
    {
        if (left <= 0) return;
        left = MathF.Max(left - Clock.Delta, 0);
        var rest = left / Lasts;
        var squash = strength * rest * rest * MathF.Cos((1 - rest) * Swings * MathF.Tau);
        Transform.LocalScale = new Vector3(1 + squash * 0.6f, 1 - squash, 1 + squash * 0.6f);
    }
}
