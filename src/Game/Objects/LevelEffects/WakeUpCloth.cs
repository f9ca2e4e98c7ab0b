using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Lets a cloth begin to move only when its whole object has been made.</summary>
public sealed class WakeUpCloth : Component
{
    /// <summary>Set by the template.</summary>
    public ClothSheet Cloth = null!;

    protected override void Awake() => Cloth.Enabled = true;
}
