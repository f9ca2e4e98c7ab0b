namespace Rollendra.Engine.Scene;

/// <summary>
/// Marks a field that is a setting, so that copies of its component take it over. Public fields are settings by themselves.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StoredAttribute : Attribute;

/// <summary>Marks a public field that is running state: copies start anew.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotStoredAttribute : Attribute;
