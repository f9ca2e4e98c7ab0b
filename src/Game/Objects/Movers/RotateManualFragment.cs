namespace Rollendra.Game.Objects;

/// <summary>Offers the settings of <see cref="RotateManual"/> to level authors.</summary>
public sealed class RotateManualFragment : ManualFragment
{
    public override string Name => "rotatemanual";

    public static Component Add(SceneObject block) => Add<RotateManual, RotateManualFragment>(block);
}
