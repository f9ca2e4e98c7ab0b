namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of <see cref="MoveManual"/> in the level editor.</summary>
public sealed class MoveManualFragment : ManualFragment
{
    public override string Name => "movemanual";

    public static Component Add(SceneObject block) => Add<MoveManual, MoveManualFragment>(block);
}
