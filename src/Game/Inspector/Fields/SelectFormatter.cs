namespace Rollendra.Game.Inspector;

/// <summary>What the inspector's pickers call a value.</summary>
public static class SelectFormatter
{
    public static string Formate(object? value) => $"{value}";
}
