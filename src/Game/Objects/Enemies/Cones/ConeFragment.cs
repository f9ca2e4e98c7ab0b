using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers a walking cone's settings to level authors.</summary>
public sealed class ConeFragment : ListedFragment
{
    public override string Name => "cone";

    protected override void Awake()
    {
        var cone = GetComponent<Cone>()!;
        Offer("Path", () => cone.path, value => cone.path = value);
        Offer("IdleRadius", () => cone.idleRadius, value => cone.idleRadius = value);
        Offer("AgroRadius", () => cone.agroRadius, value => cone.agroRadius = value);
        Offer("HideRadius", () => cone.hideRadius, value => cone.hideRadius = value);
        Offer("IdleSpeed", () => cone.idleSpeed, value => cone.idleSpeed = value);
        Offer("AgroSpeed", () => cone.agroSpeed, value => cone.agroSpeed = value);
    }
}
