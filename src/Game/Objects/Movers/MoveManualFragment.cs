namespace Rollendra.Game.Objects;

/// <summary>Offers the settings of <see cref="MoveManual"/> to level authors.</summary>
public sealed class MoveManualFragment : ManualFragment
{
    public override string Name => "movemanual";

    public static Component Add(SceneObject block) => Add<MoveManual, MoveManualFragment>(block);
}
