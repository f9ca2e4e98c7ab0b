namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of <see cref="RotateManual"/> in the level editor.</summary>
public sealed class RotateManualFragment : ManualFragment
{
    public override string Name => "rotatemanual";

    public static Component Add(SceneObject block) => Add<RotateManual, RotateManualFragment>(block);
}
