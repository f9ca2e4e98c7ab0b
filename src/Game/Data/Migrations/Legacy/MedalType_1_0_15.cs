namespace Rollendra.Game.Data;

/// <summary>The medals before 1.2.0, without the special medal.</summary>
public enum MedalType_1_0_15 { None, Bronze, Silver, Gold, Platinum }

/// <summary>Converts an old medal to a <see cref="MedalType"/>.</summary>
public static class ConvertMedal
{
    public static MedalType getMedal(MedalType_1_0_15 old) =>
        Enum.IsDefined(old) ? (MedalType)old : throw new ArgumentOutOfRangeException(nameof(old), old, null);
}
