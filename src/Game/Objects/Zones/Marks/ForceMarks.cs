namespace Rollendra.Game.Objects;

/// <summary>Streaks that fly through a force zone in the direction of its push.</summary>
public sealed class ForceMarks : VolumeMarks
{
    [Stored] private Wind wind = null!;

    protected override void MakeParts() => wind = Templates.EffectTemplates.Wind(MarksParent);

    protected override void Fit(Vector3 size) => wind.Fill(new Vector3(0, size.y / 2, 0), size, GetComponent<ForceZone>()!.force);
}
