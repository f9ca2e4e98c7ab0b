namespace Rollendra.Engine.Scene;

/// <summary>Marks a non-public field that is copied together with its object. Public fields are copied anyway.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StoredAttribute : Attribute;

/// <summary>Marks a public field that isn't copied. In the copy, the field starts with its initial value.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotStoredAttribute : Attribute;
