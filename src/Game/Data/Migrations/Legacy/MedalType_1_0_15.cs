namespace Rollendra.Game.Data;

/// <summary>The medals before there was a special one.</summary>
public enum MedalType_1_0_15 { None, Bronze, Silver, Gold, Platinum }

/// <summary>Finds the present medal for an old one.</summary>
public static class ConvertMedal
{
    public static MedalType getMedal(MedalType_1_0_15 old) =>
        Enum.IsDefined(old) ? (MedalType)old : throw new ArgumentOutOfRangeException(nameof(old), old, null);
}
