using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Starts the simulation of a cloth only after its whole object has been created.</summary>
public sealed class WakeUpCloth : Component
{
    /// <summary>Set by the template.</summary>
    public ClothSheet Cloth = null!;

    protected override void Awake() => Cloth.Enabled = true;
}
