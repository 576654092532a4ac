Pod::Spec.new do |s|
  s.name           = 'PhoneSettings'
  s.version        = '1.0.0'
  s.summary        = 'How the application talks to its back office'
  s.author         = 'Orvanta'
  s.homepage       = 'https://orvanta.example'
  s.license        = 'UNLICENSED'
  s.platforms      = { :ios => '16.4' }
  s.swift_version  = '5.9'
  s.source         = { git: '' }
  s.static_framework = true

  s.dependency 'ExpoModulesCore'

  s.source_files = '**/*.swift'
end
