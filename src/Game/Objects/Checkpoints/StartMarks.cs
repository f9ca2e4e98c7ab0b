using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A ring where a marble begins, in its player's colour; white where several may begin.</summary>
public sealed class StartMarks : VolumeMarks
{
    [Stored] private MeshRenderer ring = null!;

    protected override void MakeParts() => ring = AddLight("Ring", TemplateMaterials.Mark);

    public override void OnLoaded()
    {
        base.OnLoaded();
        GetComponent<StartCheckpoint>()!.OnPlayersChanged += Colour;
        Colour();
    }

    protected override void Fit(Vector3 size) => Show(ring, MarkMeshes.Ring(0.48f, 0.58f), new Vector3(0, Lift, 0));

    private void Colour()
    {
        var players = GetComponent<StartCheckpoint>()!.StartingPlayers.ToArray();
        var owner = players.Length == 1 ? Player.Defaults.ElementAtOrDefault(players[0] - 1) : null;
        ring.SharedMaterial = owner is null
            ? TemplateMaterials.Mark
            : new Material(Material.Unlit, "Mark") { Color = Extensions.hexToColor(owner.Color) };
    }
}
