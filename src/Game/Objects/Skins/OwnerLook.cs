using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Makes a marble its player's: of the colour chosen, and of another kind for each slot, for those who tell colours apart badly.</summary>
public sealed class OwnerLook : Component
{
    public MarbleRenderer marble = null!;

    /// <summary>Off: the marble keeps its kind and only takes the colour.</summary>
    public bool changesKind = true;

    protected override void Start()
    {
        if (GetComponent<Skin>()?.Player?.Owner is not { } owner) return;
        marble.Color = Extensions.hexToColor(owner.Color).WithAlpha(marble.Color.a);
        if (changesKind) marble.Look = (MarbleLook)Math.Clamp((int)owner.Slot - (int)Data.PlayerSlot.P1, 0, (int)MarbleLook.Plastic);
    }
}
